import { parentPort, workerData } from 'node:worker_threads';

/** A function by its name, or the next piece of one that answers in pieces. */
export type Call = { name: string; args: unknown[]; inPieces?: boolean } | { from: number; end?: boolean };
export type Answer = { value?: unknown; done?: boolean } | { error: unknown; code?: unknown };

const functions = await import(workerData);
const open = new Map<number, AsyncIterator<unknown> | Iterator<unknown>>();

async function answer(id: number, call: Call): Promise<Answer> {
  if ('name' in call) {
    const value = await functions[call.name](...call.args);
    if (!call.inPieces) return { value };
    open.set(id, (value[Symbol.asyncIterator] ?? value[Symbol.iterator]).call(value));
    return {};
  }
  const pieces = open.get(call.from);
  const { value, done } = (await (call.end ? pieces?.return?.() : pieces?.next())) ?? { done: true };
  if (done) open.delete(call.from);
  return { value, done };
}

parentPort?.on('message', async ({ id, ...call }: Call & { id: number }) => {
  try {
    parentPort?.postMessage({ id, ...(await answer(id, call as Call)) });
  } catch (error) {
    // An error loses it on the way.
    const code = Object.getOwnPropertyDescriptor(Object(error), 'code')?.value;
    parentPort?.postMessage({ id, error, code });
  }
});
