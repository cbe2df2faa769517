import { isObject, own, toText } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';
import { siteApiUrl } from '../../../services/siteApi.ts';
import type { HelpFile } from '../messages/types.ts';

/** Where a file without a name comes from: the clipboard. */
export const fileName = ({ name }: File) => name || 'picture.png';

/** Sends a file ahead of its message. A failure's message is for the streamer. */
export async function uploadAttachment(path: string, file: File): Promise<HelpFile> {
  const name = fileName(file);
  const address = `${siteApiUrl(path)}${path.includes('?') ? '&' : '?'}name=${encodeURIComponent(name)}`;
  // Whatever it is: as JSON, the app's own server would read it.
  const headers = { 'content-type': 'application/octet-stream' };
  let response: Response;
  try {
    response = await fetch(address, { method: 'POST', headers, body: file });
  } catch {
    throw new Error(t("{name}: couldn't reach Sendaro. Try again.", { name }));
  }
  const answer: unknown = await response.json().catch(() => null);
  const sent = own(answer, 'file');
  if (response.ok && isObject(sent)) return sent as unknown as HelpFile;
  const why = toText(own(answer, 'error')) || t("didn't upload. Try again.");
  throw new Error(`${name}: ${why}`);
}
