let nextId = 100;

/** One counter for the life of the page. */
export const socketIds = {
  getNewId: () => nextId++,

  /** No later id will collide with this one. */
  reserveUpTo(id: number): void {
    nextId = Math.max(nextId, id + 1);
  },
};
