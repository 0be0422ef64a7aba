type Class = { name: string; prototype: object };

type MembersOf<Room> = Room extends Class ? keyof Room['prototype'] : never;

/** Unlike the house's own methods, those of a room name the house as their `this`. */
type RoomMethodsOf<House> = {
  [Name in keyof House]-?: ThisParameterType<House[Name]> extends House ? Name : never;
}[keyof House];

type NothingMissing<Missing> = [Missing] extends [never] ? unknown : { needsTheRoomOf: Missing };

/**
 * Assembles a class from rooms: classes without fields, each holding the methods of one subject.
 * A room that is in the house's type but not in the list fails the compiler.
 */
export function include<House extends Class, Rooms extends Class[]>(
  house: House & NothingMissing<Exclude<RoomMethodsOf<House['prototype']>, MembersOf<Rooms[number]>>>,
  ...rooms: Rooms
): void {
  for (const room of rooms) {
    for (const [name, member] of Object.entries(Object.getOwnPropertyDescriptors(room.prototype))) {
      if (name === 'constructor') continue;
      if (Object.hasOwn(house.prototype, name)) throw new Error(`${house.name}.${name} is defined twice`);
      Object.defineProperty(house.prototype, name, member);
    }
  }
}
