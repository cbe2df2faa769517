import { readAsAddress } from '../../services/fileAddresses.ts';

/** The server refuses what is longer: half a picture would show nothing. */
const LONGEST = 2 * 1024 * 1024;
/** What platforms show at most. */
const WIDEST = 1280;
const QUALITIES = [0.9, 0.75, 0.5];

/** A picture as a data address that fits into a post. */
export async function thumbnailOf(file: File): Promise<string> {
  const whole = await readAsAddress(file);
  if (whole.length <= LONGEST) return whole;
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, WIDEST / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.width * scale);
  canvas.height = Math.round(picture.height * scale);
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const smaller = QUALITIES.map(quality => canvas.toDataURL('image/jpeg', quality));
  return smaller.find(address => address.length <= LONGEST) ?? smaller.at(-1)!;
}
