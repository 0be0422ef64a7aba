/** Any event of a table with its payload, as the arguments that a handler under "*" receives. */
export type AnyEvent<Table> = { [Name in keyof Table]: [name: Name, payload: Table[Name]] }[keyof Table];

type Handler = (...args: never) => void;

/** A synchronous emitter, typed by a table from event name to payload. */
export class Emitter<Table> {
  /** Lists are replaced, never changed, so that an emission keeps the handlers it started with. */
  private readonly handlers = new Map<keyof Table | '*', readonly Handler[]>();

  on(name: '*', handler: (...event: AnyEvent<Table>) => void): void;
  on<Name extends keyof Table>(name: Name, handler: (payload: Table[Name]) => void): void;
  on(name: keyof Table | '*', handler: Handler): void {
    this.handlers.set(name, [...(this.handlers.get(name) ?? []), handler]);
  }

  off(name: keyof Table | '*', handler: Handler): void {
    const handlers = this.handlers.get(name) ?? [];
    const index = handlers.indexOf(handler);
    if (index >= 0) this.handlers.set(name, handlers.toSpliced(index, 1));
  }

  emit<Name extends keyof Table>(name: Name, ...payload: Table[Name] extends undefined ? [] : [Table[Name]]): void;
  emit(name: keyof Table, payload?: unknown): void {
    const named = this.handlers.get(name);
    const general = this.handlers.get('*');
    if (named) for (const handler of named) (handler as (payload: unknown) => void)(payload);
    if (general) for (const handler of general) (handler as (name: unknown, payload: unknown) => void)(name, payload);
  }
}
