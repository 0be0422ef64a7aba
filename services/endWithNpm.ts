const CHECK_MS = 500;

/** Ending npm ends only the shell between it and this process, which would then go on unseen. */
export function endWithNpm(): void {
  const { ppid, pid } = process;
  if (!process.env.npm_lifecycle_event) return;
  setInterval(() => process.ppid === ppid || process.kill(pid), CHECK_MS).unref();
}
