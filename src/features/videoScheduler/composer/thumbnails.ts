import { readAsAddress } from '../../../services/fileAddresses.ts';

/** Every picture travels with the list of posts, and hundreds of whole photos are more than one answer holds. */
const SMALL = 300 * 1024;
/** What platforms show at most. */
const WIDEST = 1280;
const QUALITIES = [0.9, 0.75, 0.5];

/** A picture as a data address that fits into a post. */
export async function thumbnailOf(file: File): Promise<string> {
  const whole = await readAsAddress(file);
  if (whole.length <= SMALL) return whole;
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, WIDEST / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.width * scale);
  canvas.height = Math.round(picture.height * scale);
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const smaller = QUALITIES.map(quality => canvas.toDataURL('image/jpeg', quality));
  return smaller.find(address => address.length <= SMALL) ?? smaller.at(-1)!;
}
