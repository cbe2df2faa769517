import type { PlatformId } from '#shared/platforms/ids.ts';
import { isTipService } from '#shared/platforms/list.ts';
import { formatList } from '../../i18n/formatList.ts';

/** How a platform stands, as far as the first setup asks. */
export interface SetupPlatform {
  key: PlatformId;
  label: string;
  /** Signed in, or with a name. */
  ready: boolean;
  /** Nobody there has that name. */
  rejected: boolean;
  detail: string;
  name: string;
}
type Platforms = readonly SetupPlatform[];

/** Those whose chat can be on stream. */
export const usableOf = <Platform extends Pick<SetupPlatform, 'key' | 'ready' | 'rejected'>>(
  platforms: readonly Platform[],
) => platforms.filter(({ key, ready, rejected }) => ready && !rejected && !isTipService(key));

/** The one whose name has to be typed anew. */
export const misspeltOf = (platforms: Platforms) =>
  platforms.find(({ ready, rejected, detail }) => ready && (rejected || /invalid/i.test(detail)));

export const labelsOf = (platforms: Platforms) => formatList(platforms.map(({ label }) => label));
