import { STORED_FILES } from '#shared/storedFiles.ts';
import { APP_BASE } from './address.ts';

/** Of a sound or picture that the settings hold. Any other address stays as it is. */
export const ownFileAddress = (address: string) =>
  address.startsWith(STORED_FILES) ? APP_BASE + address : address;

/**
 * The file itself, whose address may come with a theme or scene of somebody else's: by what is accepted, the server tells
 * it from a control link that a program calls.
 */
export const fetchFile = (address: string, kind: 'image' | 'audio') =>
  fetch(address, { headers: { Accept: `${kind}/*` }, referrerPolicy: 'no-referrer' });

/** A file written out as a data address, as the settings keep it. */
export const readAsAddress = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });

/** Files named like sounds may hold anything. Ask for small ones only: the whole sound is unpacked. */
export async function canPlay(file: File) {
  try {
    await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(await file.arrayBuffer());
    return true;
  } catch {
    return false;
  }
}
