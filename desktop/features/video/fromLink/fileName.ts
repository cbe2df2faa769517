import { orElse } from '../../../lib/guard.ts';

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out.
const UNSAFE = /[\x00-\x1f<>:"/\\|?*]/g;

/** As the server calls the file, else as its address ends; "" when neither says anything. */
export function fileNameOf(disposition = '', address: string): string {
  const coded = /filename\*=\s*(?:UTF-8'[^']*')?([^;]+)/i.exec(disposition)?.[1]?.trim();
  const plain = /filename=\s*(?:"([^"]*)"|([^;]+))/i.exec(disposition);
  const inAddress = new URL(address).pathname.split('/').at(-1) ?? '';
  const decoded = (text: string) => orElse('', () => decodeURIComponent(text));
  const name =
    (coded && decoded(coded.replace(/^"|"$/g, ''))) ||
    (plain?.[1] ?? plain?.[2] ?? '').trim() ||
    decoded(inAddress);
  return name.replace(UNSAFE, '').replace(/^\.+/, '').slice(0, 160);
}
