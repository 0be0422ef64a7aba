import type { Rectangle } from '@/simulation/maths/geometry';

const NOTHING: readonly never[] = [];

/** A uniform grid over bounding rectangles. Every cell lists the items that touch it, in the order given. */
export class ProvinceGrid<Item extends { boundingRectangle: Rectangle }> {
  private readonly cells: Item[][] = [];
  private readonly numCols: number;
  private readonly numRows: number;
  /** Divides the map's width evenly, so that columns repeat with the world. */
  private readonly cellSize: number;

  constructor(items: Iterable<Item>, map: { mapWidth: number; mapHeight: number }, wantedCellSize: number) {
    this.numCols = Math.max(1, Math.round(map.mapWidth / wantedCellSize));
    this.cellSize = map.mapWidth / this.numCols;
    this.numRows = Math.floor(map.mapHeight / this.cellSize) + 1;
    for (const item of items) {
      this.forEachCell(item.boundingRectangle, (index) => {
        this.cells[index] ??= [];
        this.cells[index].push(item);
      });
    }
  }

  /** The items of the cell that holds the point, on any copy of the world. */
  itemsAt(x: number, y: number): readonly Item[] {
    return this.cells[this.cellIndex(Math.floor(x / this.cellSize), Math.floor(y / this.cellSize))] ?? NOTHING;
  }

  /** Visits the items of every cell that the area touches: one that lies in several cells, several times. */
  queryCandidates(area: Rectangle, visit: (item: Item) => void): void {
    this.forEachCell(area, (index) => {
      for (const item of this.cells[index] ?? NOTHING) visit(item);
    });
  }

  private forEachCell({ x, y, width, height }: Rectangle, visit: (index: number) => void): void {
    const firstColumn = Math.floor(x / this.cellSize);
    const lastColumn = Math.min(Math.floor((x + width) / this.cellSize), firstColumn + this.numCols - 1);
    const lastRow = Math.min(Math.floor((y + height) / this.cellSize), this.numRows - 1);
    for (let row = Math.max(0, Math.floor(y / this.cellSize)); row <= lastRow; row++) {
      for (let column = firstColumn; column <= lastColumn; column++) visit(this.cellIndex(column, row));
    }
  }

  private cellIndex(column: number, row: number): number {
    return row * this.numCols + (((column % this.numCols) + this.numCols) % this.numCols);
  }
}
