type Class = { name: string; prototype: object };

/** Assembles a class from rooms: classes without fields, each holding the methods of one subject. */
export function include(house: Class, ...rooms: Class[]): void {
  for (const room of rooms) {
    for (const [name, member] of Object.entries(Object.getOwnPropertyDescriptors(room.prototype))) {
      if (name === 'constructor') continue;
      if (Object.hasOwn(house.prototype, name)) throw new Error(`${house.name}.${name} is defined twice`);
      Object.defineProperty(house.prototype, name, member);
    }
  }
}
