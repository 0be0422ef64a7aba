/** How far an entry of a country's queues has come, from 0 to 100. */
export function percentBuilt(item: { timeToBuild: number; totalTimeToBuild: number }): number {
  const { timeToBuild, totalTimeToBuild } = item;
  return totalTimeToBuild > 0 ? ((totalTimeToBuild - timeToBuild) / totalTimeToBuild) * 100 : 100;
}
