import { type SavedViewer, sumsByName } from './viewers.ts';

/** Written in the time of a few chat lines. */
const AT_ONCE = 1000;

interface Entries {
  names: string[];
  values: unknown[];
}
/** Their values are replaced, never changed. */
const entriesOf = (map: ReadonlyMap<string, unknown>): Entries => ({
  names: [...map.keys()],
  values: [...map.values()],
});

function* write(members: Iterable<[name: string, text: string | Entries]>) {
  let lead = '{';
  for (const [name, content] of members) {
    yield Buffer.from(`${lead}${JSON.stringify(name)}:${typeof content === 'string' ? content : '{'}`);
    lead = ',';
    if (typeof content === 'string') continue;
    const { names, values } = content;
    for (let from = 0; from < names.length; from += AT_ONCE) {
      const block = names.slice(from, from + AT_ONCE);
      const texts = block.map((key, at) => `${JSON.stringify(key)}:${JSON.stringify(values[from + at])}`);
      yield Buffer.from((from ? ',' : '') + texts.join(','));
    }
    yield Buffer.from('}');
  }
  yield Buffer.from('}');
}

function* writeAll(viewers: readonly SavedViewer[], members: [string, string | Entries][]) {
  const sums = sumsByName();
  for (let from = 0; from < viewers.length; from += AT_ONCE) {
    sums.add(viewers.slice(from, from + AT_ONCE));
    // Chat goes on in between.
    yield Buffer.alloc(0);
  }
  yield* write([['points', entriesOf(sums.points)], ['watch', entriesOf(sums.watch)], ...members]);
}

/**
 * A record as it is at this moment, as JSON in blocks: an audience of years would hold up chat otherwise. Maps become
 * objects, also with names such as "__proto__". Older versions know one balance for each name, and find it in front.
 */
export const inBlocks = (
  viewers: ReadonlyMap<string, SavedViewer>,
  record: Record<string, unknown>,
): Generator<Uint8Array> =>
  writeAll(
    [...viewers.values()],
    Object.entries({ ...record, viewers }).map(([name, value]) => [
      name,
      value instanceof Map ? entriesOf(value) : JSON.stringify(value ?? null),
    ]),
  );
