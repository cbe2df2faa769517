/**
 * Writes the snapshot that every page starts from. Each member is read and encoded on its own: one that fails
 * is null and never costs a page all the others.
 */
export function writeHello(members: Record<string, () => unknown>): Buffer[] {
  const pieces = Object.entries(members).flatMap(([member, read], index) => {
    const name = Buffer.from(`${index === 0 ? '{' : ','}"${member}":`);
    try {
      const value = read();
      if (member === 'settings') return [name, ...(value as Buffer[])];
      return [name, Buffer.from(JSON.stringify(value) ?? 'null')];
    } catch (error) {
      console.warn('[ws/hello]', member, 'failed:', (error as Error)?.message ?? error);
      return [name, Buffer.from('null')];
    }
  });
  return [...pieces, Buffer.from('}')];
}
