/** An answer as it is sent. By way of a string, a long one would take twice the time. */
export type JsonBytes = Uint8Array<ArrayBuffer>;

const MAX_BYTES = 16 * 2 ** 20;

/** Long answers that many ask for, each built once for all of them. */
export class RecentAnswers {
  /** The oldest comes first. */
  private readonly answers = new Map<string, { json: JsonBytes; builtAt: number }>();
  private totalBytes = 0;

  constructor(private readonly lifeMs: number) {}

  get(question: string, build: () => JsonBytes): JsonBytes {
    const recent = this.answers.get(question);
    if (recent && Date.now() - recent.builtAt < this.lifeMs) return recent.json;
    this.forget(question);
    const json = build();
    this.answers.set(question, { json, builtAt: Date.now() });
    this.totalBytes += json.length;
    for (const oldest of this.answers.keys()) {
      if (this.totalBytes <= MAX_BYTES) break;
      this.forget(oldest);
    }
    return json;
  }

  clear(): void {
    this.answers.clear();
    this.totalBytes = 0;
  }

  private forget(question: string): void {
    this.totalBytes -= this.answers.get(question)?.json.length ?? 0;
    this.answers.delete(question);
  }
}
