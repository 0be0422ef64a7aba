// Hot code: typed arrays over dense node indexes, and nothing allocated but the result.

export interface Link {
  to: number;
  length: number;
}

/** What a search asks of its caller. A step is always given in the direction of travel. */
export interface RouteRules {
  /** `BLOCKED` for a step that may not be taken. */
  stepCost(from: number, to: number, length: number): number;
  /** Must never exceed the true cost between the two nodes. */
  estimate(from: number, to: number): number;
  /** Ends the search early, with the best route known by then. */
  isOver?(isRouteKnown: boolean): boolean;
}

export const BLOCKED = Number.POSITIVE_INFINITY;
const NONE = -1;

/** One half of the search: its links, its best known ways, and its open nodes in a binary heap. */
class Frontier {
  /** The links of node n are those from `firstLink[n]` up to `firstLink[n + 1]`. */
  readonly firstLink: Int32Array;
  readonly linkEnd: Int32Array;
  readonly linkLength: Float64Array;
  readonly cost: Float64Array;
  readonly parent: Int32Array;
  openCount = 0;
  private readonly key: Float64Array;
  private readonly heap: Int32Array;
  private readonly heapPosition: Int32Array;

  constructor(linksByNode: Link[][]) {
    const nodeCount = linksByNode.length;
    const links = linksByNode.flat();
    this.firstLink = new Int32Array(nodeCount + 1);
    for (const [node, own] of linksByNode.entries()) this.firstLink[node + 1] = this.firstLink[node]! + own.length;
    this.linkEnd = Int32Array.from(links, (link) => link.to);
    this.linkLength = Float64Array.from(links, (link) => link.length);
    this.cost = new Float64Array(nodeCount);
    this.parent = new Int32Array(nodeCount);
    this.key = new Float64Array(nodeCount);
    this.heap = new Int32Array(nodeCount);
    this.heapPosition = new Int32Array(nodeCount);
  }

  get smallestKey(): number {
    return this.key[this.heap[0]!]!;
  }

  forget(node: number): void {
    this.cost[node] = Number.POSITIVE_INFINITY;
    this.parent[node] = NONE;
    this.heapPosition[node] = NONE;
  }

  /** Opens the node, or moves it up when a cheaper way to it was found. */
  reach(node: number, parent: number, cost: number, key: number): void {
    const { heap, heapPosition } = this;
    this.cost[node] = cost;
    this.parent[node] = parent;
    this.key[node] = key;

    let position = heapPosition[node] === NONE ? this.openCount++ : heapPosition[node]!;
    while (position > 0) {
      const above = (position - 1) >> 1;
      if (this.key[heap[above]!]! <= key) break;
      this.place(heap[above]!, position);
      position = above;
    }
    this.place(node, position);
  }

  takeBest(): number {
    const { heap, key } = this;
    const best = heap[0]!;
    const count = --this.openCount;
    const last = heap[count]!;

    let position = 0;
    for (let below = 1; below < count; below = 2 * position + 1) {
      if (below + 1 < count && key[heap[below + 1]!]! < key[heap[below]!]!) below++;
      if (key[heap[below]!]! >= key[last]!) break;
      this.place(heap[below]!, position);
      position = below;
    }
    this.place(last, position);
    return best;
  }

  private place(node: number, position: number): void {
    this.heap[position] = node;
    this.heapPosition[node] = position;
  }
}

/** NBA*, the bidirectional A* of Pijls and Post. Ties fall by link order alone, so alike on every machine. */
export class RouteSearch {
  private readonly forward: Frontier;
  private readonly backward: Frontier;
  /** The number of the search that last saw or closed a node, so that nothing is cleared between searches. */
  private readonly seenIn: Uint32Array;
  private readonly closedIn: Uint32Array;
  private searchNumber = 0;
  private start = NONE;
  private end = NONE;
  private meeting = NONE;
  private bestCost = 0;

  constructor(linksByNode: Link[][]) {
    const incoming = linksByNode.map((): Link[] => []);
    for (const [from, links] of linksByNode.entries()) {
      for (const { to, length } of links) incoming[to]!.push({ to: from, length });
    }
    this.forward = new Frontier(linksByNode);
    this.backward = new Frontier(incoming);
    this.seenIn = new Uint32Array(linksByNode.length);
    this.closedIn = new Uint32Array(linksByNode.length);
  }

  /** The nodes after `start` up to and including `end`; none when there is no route. */
  find(start: number, end: number, rules: RouteRules): number[] {
    const { forward, backward } = this;
    this.searchNumber++;
    this.start = start;
    this.end = end;
    this.meeting = NONE;
    this.bestCost = Number.POSITIVE_INFINITY;
    this.see(start);
    this.see(end);

    forward.openCount = 0;
    backward.openCount = 0;
    forward.reach(start, NONE, 0, rules.estimate(start, end));
    backward.reach(end, NONE, 0, rules.estimate(start, end));
    while (forward.openCount > 0 && backward.openCount > 0 && !rules.isOver?.(this.meeting !== NONE)) {
      this.advance(forward.openCount < backward.openCount, rules);
    }
    return this.traceRoute();
  }

  private see(node: number): void {
    if (this.seenIn[node] === this.searchNumber) return;
    this.seenIn[node] = this.searchNumber;
    this.forward.forget(node);
    this.backward.forget(node);
  }

  /** Closes a frontier's best node, and expands it unless no route through it can beat the best one known. */
  private advance(isForward: boolean, rules: RouteRules): void {
    const own = isForward ? this.forward : this.backward;
    const other = isForward ? this.backward : this.forward;
    const key = own.smallestKey;
    const node = own.takeBest();
    if (this.closedIn[node] === this.searchNumber) return;
    this.closedIn[node] = this.searchNumber;
    if (key >= this.bestCost) return;

    const behind = isForward ? rules.estimate(this.start, node) : rules.estimate(node, this.end);
    if (own.cost[node]! + other.smallestKey - behind < this.bestCost) this.expand(node, own, other, isForward, rules);
  }

  private expand(node: number, own: Frontier, other: Frontier, isForward: boolean, rules: RouteRules): void {
    for (let link = own.firstLink[node]!; link < own.firstLink[node + 1]!; link++) {
      const next = own.linkEnd[link]!;
      if (this.closedIn[next] === this.searchNumber) continue;
      const step = rules.stepCost(isForward ? node : next, isForward ? next : node, own.linkLength[link]!);
      if (step === BLOCKED) continue;

      this.see(next);
      const cost = own.cost[node]! + step;
      if (cost < own.cost[next]!) {
        const ahead = isForward ? rules.estimate(next, this.end) : rules.estimate(this.start, next);
        own.reach(next, node, cost, cost + ahead);
      }
      const through = own.cost[next]! + other.cost[next]!;
      if (through < this.bestCost) {
        this.bestCost = through;
        this.meeting = next;
      }
    }
  }

  private traceRoute(): number[] {
    const route: number[] = [];
    if (this.meeting === NONE) return route;
    for (let node = this.meeting; node !== this.start; node = this.forward.parent[node]!) route.push(node);
    route.reverse();
    for (let node = this.backward.parent[this.meeting]!; node !== NONE; node = this.backward.parent[node]!) {
      route.push(node);
    }
    return route;
  }
}
