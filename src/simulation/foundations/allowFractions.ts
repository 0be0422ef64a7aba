/**
 * Changes no value. The engine stores a field that starts as a whole number as an integer; the first fraction then
 * makes it rebuild every object of that kind and discard the compiled code that reads them, which stalls a few ticks
 * in mid-game. Showing it a fraction at the start spares that.
 */
export function allowFractions<Fields extends object>(record: Fields, names?: readonly (keyof Fields)[]): Fields {
  for (const name of names ?? Object.keys(record)) {
    const value: unknown = Reflect.get(record, name);
    if (typeof value !== 'number') continue;
    Reflect.set(record, name, 0.5);
    Reflect.set(record, name, value);
  }
  return record;
}
