/**
 * Prints benchmark results as rows of aligned columns. The figures come from quantile, which sorts
 * a copy and gives NaN for an empty list, and a row is marked as over by its median alone.
 */
export function quantile(values: number[], share: number): number {
  // Of 5 values, a share of 0.5 picks index 2 and 0.9 picks index 4, the largest.
  return values.toSorted((a, b) => a - b)[Math.floor(share * values.length)] ?? Number.NaN;
}

export function printRow(name: string, ...cells: string[]): void {
  console.log(name.padEnd(40) + cells.map((cell) => cell.padStart(10)).join(''));
}

export function printHeading(): void {
  printRow('ms', 'median', '9 in 10', 'budget', 'drawn');
}

/** `drawnMs` is the whole of a frame, with the wait for its pixels. */
export function printTimes(name: string, times: number[], budgetMs: number, drawnMs?: number): void {
  const median = quantile(times, 0.5);
  const figures = [median, quantile(times, 0.9), budgetMs, drawnMs].map((ms) => ms?.toFixed(1) ?? '');
  printRow(name, ...figures, median > budgetMs ? 'over' : '');
}
