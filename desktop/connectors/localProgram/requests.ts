const TIMEOUT_MS = 5000;

interface Waiting<Answer> {
  resolve(answer: Answer): void;
  reject(error: Error): void;
  timer: NodeJS.Timeout;
}

interface Options<Request> {
  /** The program, as errors name it. */
  name: string;
  /** What a question says that got no answer in time. */
  late: string;
  newId(): string;
  /** False where it can't go out. */
  send(id: string, request: Request): boolean;
}

/** Brings a program's answers back to whoever asked. */
export function createRequests<Request, Answer>({ name, late, newId, send }: Options<Request>) {
  const waiting = new Map<string, Waiting<Answer>>();

  function endWaiting(id: string) {
    const one = waiting.get(id);
    clearTimeout(one?.timer);
    waiting.delete(id);
    return one;
  }

  return {
    ask: (request: Request, timeoutMs = TIMEOUT_MS) =>
      new Promise<Answer>((resolve, reject) => {
        let id = newId();
        while (waiting.has(id)) id = newId();
        const fail = (why: string) => endWaiting(id)?.reject(new Error(why));
        waiting.set(id, { resolve, reject, timer: setTimeout(fail, timeoutMs, late) });
        if (!send(id, request)) fail(`${name} send failed`);
      }),
    /** An answer that nobody waits for is passed over. */
    answered(id: string, answer: Answer | Error) {
      const one = endWaiting(id);
      if (answer instanceof Error) one?.reject(answer);
      else one?.resolve(answer);
    },
    dropAll() {
      for (const id of [...waiting.keys()]) endWaiting(id)?.reject(new Error(`${name} disconnected`));
    },
  };
}
