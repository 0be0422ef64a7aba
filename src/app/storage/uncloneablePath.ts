function canClone(value: unknown): boolean {
  try {
    structuredClone(value);
    return true;
  } catch {
    return false;
  }
}

/** Where in a record the first value lies that cannot be copied to a worker, and what it is. */
export function findUncloneablePath(value: unknown, path = '', seen = new Set<unknown>()): string | undefined {
  if (seen.has(value) || canClone(value)) return undefined;
  if (typeof value === 'object' && value !== null) {
    seen.add(value);
    for (const [key, child] of Object.entries(value)) {
      const childPath = Array.isArray(value) ? `${path}[${key}]` : `${path}${path && '.'}${key}`;
      const found = findUncloneablePath(child, childPath, seen);
      if (found) return found;
    }
  }
  return `${path || '(root)'} (type: ${Object.prototype.toString.call(value)}, ctor: ${value?.constructor?.name})`;
}
