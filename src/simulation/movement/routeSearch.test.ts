/*
 * Runs `RouteSearch` and the `nba` search of ngraph.path over the same random mazes and demands
 * identical routes. Each maze feeds both searches from one set of links, so only the algorithms
 * can differ. One seeded generator draws mazes and trips in sequence, so adding or moving a draw
 * changes everything after it.
 */
import createGraph from 'ngraph.graph';
import { nba } from 'ngraph.path';
import { expect, it } from 'vitest';
import { createRandom } from '../maths/random';
import { BLOCKED, type Link, RouteSearch } from './routeSearch';

const SIDE = 14;

/** A shaken grid whose links cost differently in each direction, and of which a quarter are closed. */
function createMaze(draw: () => number) {
  const points = Array.from({ length: SIDE * SIDE }, (_, node) => ({
    x: (node % SIDE) + draw() * 0.8,
    y: Math.floor(node / SIDE) + draw() * 0.8,
  }));
  const estimate = (a: number, b: number) => Math.hypot(points[a]!.x - points[b]!.x, points[a]!.y - points[b]!.y);
  // A link costs one to five times its straight length, so `estimate` never exceeds the true cost,
  // as both searches require.
  const links = points.map((_, from): Link[] =>
    [...points.keys()]
      .filter((to) => to !== from && estimate(from, to) < 1.45)
      .map((to) => ({ to, length: draw() < 0.25 ? BLOCKED : estimate(from, to) * (1 + draw() * 4) })),
  );
  return { links, estimate };
}

it('finds the same routes as an independent search, and none where that finds none', () => {
  const draw = createRandom('mazes').quick;
  const lengths: number[] = [];
  for (let maze = 0; maze < 10; maze++) {
    const { links, estimate } = createMaze(draw);
    const graph = createGraph<null, number>();
    for (const [from, own] of links.entries()) {
      graph.addNode(from);
      for (const { to, length } of own) graph.addLink(from, to, length);
    }
    const secondOpinion = nba(graph, {
      oriented: true,
      blocked: (_from, _to, link) => link.data === BLOCKED,
      distance: (_from, _to, link) => link.data,
      heuristic: (from, to) => estimate(Number(from.id), Number(to.id)),
    });
    const search = new RouteSearch(links);

    // One `search` serves all 200 trips of a maze, so state left over from an earlier trip would
    // show up here.
    for (let trip = 0; trip < 200; trip++) {
      const start = Math.floor(draw() * links.length);
      // The offset runs from 1 to 195 for 196 nodes, so `end` never equals `start`.
      const end = (start + 1 + Math.floor(draw() * (links.length - 1))) % links.length;
      const expected = secondOpinion.find(start, end).map((node) => node.id);
      const route = search.find(start, end, { estimate, stepCost: (_from, _to, length) => length });
      // The library lists nodes from end to start, while `find` leaves the start out.
      expect(route).toEqual(expected.toReversed().slice(1));
      lengths.push(route.length);
    }
  }
  // Proves that the mazes produced both unreachable ends and long routes.
  expect(lengths).toContain(0);
  expect(Math.max(...lengths)).toBeGreaterThan(SIDE);
});
