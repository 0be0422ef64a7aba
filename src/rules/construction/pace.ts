/** Build orders and war justifications advance on every second tick. */
export const PROGRESS_INTERVAL_TICKS = 2;
