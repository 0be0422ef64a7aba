/*
 * Runs the Biome linter with the project's own configuration over small made-up files and checks
 * which of their lines it refuses. Each test writes the lines to refuse before those to allow, and
 * expects exactly the first group back, in the same order.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';

/** Lints a file of a project that has nothing but our rules. Returns the lines that break the walls. */
function refusedLines(file: string, lines: string[]): string[] {
  const root = mkdtempSync(join(tmpdir(), 'lint-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  cpSync('biome.json', join(root, 'biome.json'));
  cpSync('tools/lint', join(root, 'tools/lint'), { recursive: true });
  mkdirSync(dirname(join(root, file)), { recursive: true });
  writeFileSync(join(root, file), lines.join('\n'));
  // The list of diagnostics must not be capped, or refused lines would be missing from the result.
  // The github reporter writes each error in the "::error" form that the pattern below reads.
  const options = ['--vcs-enabled=false', '--max-diagnostics=none', '--reporter=github'];
  // The path of the binary is made absolute because the linter runs in the temporary folder, which
  // has no node_modules.
  const run = spawnSync(resolve('node_modules/.bin/biome'), ['lint', ...options, file], {
    cwd: root,
    encoding: 'utf8',
  });
  // Only errors of plugins and of the style group count. A line with two of them stands in the set
  // once.
  const refused = new Set(
    [...run.stdout.matchAll(/^::error title=(?:plugin|lint\/style).*?\bline=(\d+)/gm)].map(([, line]) => Number(line)),
  );
  // The linter counts lines from 1 and the array from 0, so line=3 keeps lines[2]. This holds as
  // long as each entry is a single line.
  return lines.filter((_, i) => refused.has(i + 1));
}

it('refuses imports from a lower layer, however they are written', () => {
  const refused = [
    `import { clamp } from '@/app/clamp';`,
    `import { clamp as other } from '../../app/clamp';`,
    `import { settings } from '../../../services/settings';`,
    `export * from '../../ui/widgets/panel';`,
    `await import('../../client/game/ClientGame');`,
  ];
  const allowed = [
    `import { Unit } from '../units/Unit';`,
    `import { Province } from '@/simulation/provinces/Province';`,
  ];
  expect(refusedLines('src/simulation/wars/war.ts', [...refused, ...allowed])).toEqual(refused);
});

it('refuses what gives another world on another machine', () => {
  const refused = [
    'Math.random();',
    'new Date();',
    'Date.now();',
    'new Date(1936, 6, 17);',
    'new Date(0).getDay();',
    `'i'.toLocaleUpperCase();`,
    `name?.localeCompare('i');`,
    'globalThis.document;',
    'self.document;',
    'Math.pow(2, 0.5);',
    '2 ** 0.5;',
    'power **= 2;',
    '[1].map(Math.exp);',
    'const { floor, sin } = Math;',
  ];
  const allowed = [
    'new Date(0).getUTCDay();',
    'Math.sqrt(2);',
    'const { fround, abs } = Math;',
    'const { pow } = detMat;',
  ];
  expect(refusedLines('src/ai/plans.ts', [...refused, ...allowed])).toEqual(refused);
});
