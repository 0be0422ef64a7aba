// Chores that the eye cannot follow frame by frame are done in turns, a share of them in every frame.
export const FRAMES_PER_TURN = 4;

export function isTurnOf(id: number, frame: number): boolean {
  return (frame + id) % FRAMES_PER_TURN === 0;
}

export function nextTurn(frame: number, id: number): number {
  return frame + FRAMES_PER_TURN - ((frame + id) % FRAMES_PER_TURN);
}
