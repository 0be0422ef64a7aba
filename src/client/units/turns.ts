const FRAMES_PER_TURN = 4;

/** For chores that the eye cannot follow frame by frame: the next frame in which it is this one's turn. */
export function nextTurn(frame: number, id: number): number {
  return frame + FRAMES_PER_TURN - ((frame + id) % FRAMES_PER_TURN);
}
