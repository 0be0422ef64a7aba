/** An answer as it is sent. By way of a string, a long one would take twice the time. */
export type JsonBytes = Uint8Array<ArrayBuffer>;

const MAX_BYTES = 16 * 2 ** 20;

/** A stranger can ask for something else each time, and the answer to most of that is short. */
const keptBytesOf = (question: string, json: JsonBytes) => json.length + 2 * question.length + 512;

interface Answer {
  json: JsonBytes;
  builtAt: number;
}

/** Long answers that many ask for, each built once for all of them. */
export class RecentAnswers {
  /** The oldest comes first. */
  private readonly answers = new Map<string, Answer>();
  private totalBytes = 0;

  constructor(private readonly lifeMs: number) {}

  get(question: string, build: () => JsonBytes): JsonBytes {
    this.forgetWhile(({ builtAt }) => Date.now() - builtAt >= this.lifeMs);
    const recent = this.answers.get(question);
    if (recent) return recent.json;
    const json = build();
    this.answers.set(question, { json, builtAt: Date.now() });
    this.totalBytes += keptBytesOf(question, json);
    this.forgetWhile(() => this.totalBytes > MAX_BYTES);
    return json;
  }

  clear(): void {
    this.answers.clear();
    this.totalBytes = 0;
  }

  private forgetWhile(isTooMuch: (oldest: Answer) => boolean): void {
    for (const [question, answer] of this.answers) {
      if (!isTooMuch(answer)) return;
      this.totalBytes -= keptBytesOf(question, answer.json);
      this.answers.delete(question);
    }
  }
}
