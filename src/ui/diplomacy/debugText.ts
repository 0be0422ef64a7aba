/*
 * Turns a country's debug record into one block of text. formatDebugStats builds the fixed rows
 * first, then adds those whose values are present, and closes with the war and relation sections.
 * The small helpers round the numbers and leave out a section that has no lines, so a partly
 * filled record still gives a readable text.
 */
import type { CountryDebugStats, RatedRelation } from '@/app/snapshots/CountryUiData';

const percent = (fraction: number) => `${Math.round(100 * fraction)}%`;
/**
 * toFixed brings its own minus, so just the plus is added; 0 gets no sign.
 */
const signed = (value: number) => `${value > 0 ? '+' : ''}${value.toFixed(2)}`;
/**
 * The empty first string becomes a blank line once the lines are joined.
 */
const section = (title: string, lines: string[]) => (lines.length > 0 ? ['', `--- ${title} ---`, ...lines] : []);

const ranking = (relations: RatedRelation[] = []) =>
  relations.map(
    ({ countryName, totalRelations }, i) => `${i + 1}. ${countryName}: ${Math.round(100 * totalRelations)}`,
  );

/** A developer's aid: how the computer players see a country. */
export function formatDebugStats(debug: Partial<CountryDebugStats>): string {
  const { stats, militaryPressureScore, worldTension, dramaScore, aggressivenessMultiplier = 1 } = debug;
  // Without stats nothing is shown, even if the other values are there.
  if (!stats) return '';
  const lines = [
    `Money Gain: ${percent(stats.moneyGain)}`,
    `Money Amount: ${percent(stats.moneyAmount)}`,
    `Money Overall: ${percent(stats.moneyOverall)}`,
    `Supply Gain: ${percent(stats.supplyGain)}`,
    `Supply Amount: ${percent(stats.supplyAmount)}`,
    `Supply Overall: ${percent(stats.supplyOverall)}`,
    `Manpower: ${percent(stats.manpowerAmount)}`,
    `Construction: ${percent(stats.constructionAmount)}`,
    `Construction Gain: ${percent(stats.constructionGain)}`,
    `Power Score: ${Math.round(stats.countryPowerScore)}`,
    `Naval Power Score: ${Math.round(stats.countryNavalPowerScore)}`,
    `Target Land Troops: ${stats.targetLandTroops.toFixed(1)}`,
  ];
  if (militaryPressureScore !== undefined) lines.push(`Military Pressure: ${percent(militaryPressureScore)}`);
  // A tension of 0 is left out, unlike a military pressure or drama score of 0, which still gets
  // its row.
  if (worldTension) lines.push('', `World Tension: ${percent(worldTension)}`);
  if (dramaScore !== undefined) {
    lines.push(
      `Drama Score: ${Math.round(dramaScore)}`,
      `Aggressiveness Mult: ${aggressivenessMultiplier.toFixed(2)}x`,
    );
  }
  const wars = (debug.warMomentums ?? []).map(({ countryName, momentum }) => `vs ${countryName}: ${signed(momentum)}`);
  return [
    ...lines,
    ...section(`War Momentum (total ${signed(debug.totalWarMomentum ?? 0)})`, wars),
    ...section('Best Relations', ranking(debug.bestRelations)),
    ...section('Worst Relations', ranking(debug.worstRelations)),
  ].join('\n');
}
