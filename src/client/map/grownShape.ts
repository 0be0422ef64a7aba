import earcut from 'earcut';
import { sumOf } from '@/simulation/foundations/collections';

export type Ring = readonly (readonly [number, number])[];

export interface Triangles {
  /** x and y of every vertex. */
  positions: Float32Array;
  indices: Uint32Array;
}

/** World units by which a shape grows, so that neighbours in one mask overlap and leave no seams. */
const GROWTH = 2.5;
const NEGLIGIBLE_LENGTH = 0.001;
/** Sharper corners than this are not mitred: the spike would reach far into the neighbours. */
const MIN_MITRE_COSINE = 0.1;

export function triangulateGrownShape(rings: readonly Ring[]): Triangles {
  const positions: number[] = [];
  const indices: number[] = [];
  for (const ring of rings) {
    const grown = growRing(ring);
    const firstVertex = positions.length / 2;
    for (const index of earcut(grown)) indices.push(firstVertex + index);
    positions.push(...grown);
  }
  return { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
}

function growRing(ring: Ring): number[] {
  const at = (index: number) => ring[(index + ring.length) % ring.length]!;
  const doubleArea = ring.reduce((sum, [x, y], i) => sum + x * at(i + 1)[1] - at(i + 1)[0] * y, 0);
  const outward = doubleArea > 0 ? -1 : 1;
  return ring.flatMap(([x, y], i) => {
    const before = unitNormal(x - at(i - 1)[0], y - at(i - 1)[1], outward);
    const after = unitNormal(at(i + 1)[0] - x, at(i + 1)[1] - y, outward);
    if (!before || !after) return [x, y];
    const length = Math.hypot(before.x + after.x, before.y + after.y);
    if (length <= NEGLIGIBLE_LENGTH) return [x, y];
    const mitre = { x: (before.x + after.x) / length, y: (before.y + after.y) / length };
    const cosine = before.x * mitre.x + before.y * mitre.y;
    const distance = cosine > MIN_MITRE_COSINE ? GROWTH / cosine : GROWTH;
    return [x + mitre.x * distance, y + mitre.y * distance];
  });
}

function unitNormal(edgeX: number, edgeY: number, side: number): { x: number; y: number } | null {
  const length = Math.hypot(edgeX, edgeY);
  if (length < NEGLIGIBLE_LENGTH) return null;
  return { x: (-side * edgeY) / length, y: (side * edgeX) / length };
}

/** One set of triangles that holds every shape once for each of the given shifts along x. */
export function mergeTriangles(shapes: readonly Triangles[], xOffsets: readonly number[]): Triangles {
  const total = (part: keyof Triangles) => sumOf(shapes, (shape) => shape[part].length) * xOffsets.length;
  const positions = new Float32Array(total('positions'));
  const indices = new Uint32Array(total('indices'));
  let positionCount = 0;
  let indexCount = 0;
  for (const shape of shapes) {
    for (const xOffset of xOffsets) {
      const firstVertex = positionCount / 2;
      for (const index of shape.indices) indices[indexCount++] = firstVertex + index;
      for (let i = 0; i < shape.positions.length; i += 2) {
        positions[positionCount++] = shape.positions[i]! + xOffset;
        positions[positionCount++] = shape.positions[i + 1]!;
      }
    }
  }
  return { positions, indices };
}
