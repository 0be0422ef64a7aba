/*
 * Tests how the accounts database behaves on closing, under a foreign write lock and when its
 * files are spoiled. Before each test a new folder gets a database with thirty players. The
 * spoiling cases then go through openServices and compare the files before and after.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { copyFileSync, existsSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { createTestFolder } from '@/app/storage/testing/folderShells';
import { Accounts } from './matchmaker/Accounts';
import { OnlineServices } from './OnlineServices';
import { openServices } from './openServices';

/**
 * BEGIN IMMEDIATE takes the write lock at once. The printed word tells the test that it is held,
 * for about 300 ms.
 */
const OTHER_PROCESS = `
  const database = new (require('libsql'))(process.argv[1]);
  database.exec('BEGIN IMMEDIATE');
  console.log('writing');
  setTimeout(() => database.exec('COMMIT'), 300);`;

let folder: string;
let file: string;

/**
 * Seeds run from 0, so register(30) ends with 'seed 29'.
 */
function register(players: number): void {
  const accounts = new Accounts(file);
  for (let player = 0; player < players; player++) accounts.signIn(`seed ${player}`, `Player ${player}`);
  accounts.close();
}

beforeEach(() => {
  folder = createTestFolder();
  file = join(folder, 'accounts.db');
  register(30);
});

it('leaves everything in the one file when it closes', () => {
  const copy = join(folder, 'copy.db');
  copyFileSync(file, copy);
  // Only the main file was copied, so finding the last player shows that closing left nothing
  // behind in a journal.
  expect(new Accounts(copy).knows('seed 29')).toBe(true);
});

it('waits while another process writes', async () => {
  const other = spawn(process.execPath, ['-e', OTHER_PROCESS, file]);
  // Without this wait, register could finish before the lock is taken.
  await once(other.stdout, 'data');
  expect(() => register(1)).not.toThrow();
});

it.each<[string, (size: number) => void]>([
  ['damaged', (size) => writeFileSync(file, readFileSync(file).fill('?', size / 2))],
  ['cut short', (size) => truncateSync(file, size / 2)],
  ['empty, but has a journal', () => truncateSync(file)],
  ['missing, but has a journal', () => rmSync(file)],
])('leaves a database alone that is %s', (state, spoil) => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Written before the spoiling, so the journal outlives an emptied or missing main file.
  if (state.endsWith('journal')) writeFileSync(`${file}-wal`, 'the latest accounts');
  spoil(readFileSync(file).length);
  // A missing file reads as '', which keeps the comparison from throwing.
  const read = () => [file, `${file}-wal`].map((path) => (existsSync(path) ? String(readFileSync(path)) : ''));
  const before = read();
  expect(openServices(folder)).not.toBeInstanceOf(OnlineServices);
  expect(error).toHaveBeenLastCalledWith(expect.stringContaining('accounts.db-wal'));
  expect(read()).toEqual(before);
});
