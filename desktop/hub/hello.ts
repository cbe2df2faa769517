import type { HelloConfig } from '#shared/contract/hub.ts';

export type HelloMembers = { [Member in keyof HelloConfig]: () => HelloConfig[Member] };

/**
 * Writes the snapshot that every page starts from. Each member is read and encoded on its own: one that fails
 * is null and never costs a page all the others.
 */
export function writeHello(members: HelloMembers): string {
  const texts = Object.entries(members).map(([member, read]) => {
    let text: string | undefined;
    try {
      text = JSON.stringify(read());
    } catch (error) {
      console.warn('[ws/hello]', member, 'failed:', (error as Error)?.message ?? error);
    }
    return `${JSON.stringify(member)}:${text ?? 'null'}`;
  });
  return `{${texts.join(',')}}`;
}
