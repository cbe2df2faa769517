/*
 * Turns the emote wall's switch and its platforms into a standing: off, on with the names of the
 * platforms that feed it, or on with what `whoFeeds` finds lacking when it gives no names.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import { type Standing, standsOff, standsOn, whoFeeds } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import type { EmoteWall } from './pictures.ts';

export function emoteWallStanding(wall: EmoteWall, connected: readonly PlatformId[]): Standing {
  if (!wall.enabled) return standsOff(t('Emote wall is off'));
  const { names, lacks } = whoFeeds(wall.platforms, connected);
  return names
    ? standsOn(t('Emotes from {platforms} fly across the screen', { platforms: names }))
    : standsOn(t('Emote wall is on, but no emotes reach it yet'), lacks);
}
