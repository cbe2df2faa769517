/** Written in the time of a few chat lines. */
const AT_ONCE = 1000;

function* write(members: [name: string, text: string | { names: string[]; values: unknown[] }][]) {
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

/**
 * A record as it is at this moment, as JSON in blocks: an audience of years would hold up chat otherwise. Maps become
 * objects, also with names such as "__proto__"; their values are replaced, never changed.
 */
export const inBlocks = (record: Record<string, unknown>): Generator<Uint8Array> =>
  write(
    Object.entries(record).map(([name, value]) => [
      name,
      value instanceof Map
        ? { names: [...value.keys()], values: [...value.values()] }
        : JSON.stringify(value),
    ]),
  );
