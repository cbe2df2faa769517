import { own } from '#shared/settings/rules.ts';
import type { Store } from '../../store/index.ts';
import type { PlatformsOf } from './data/fromLogins.ts';

/** Where viewers can earn points. */
const PLATFORMS = ['twitch', 'kick', 'youtube', 'tiktok'];

interface Deps {
  store: Pick<Store, 'settings'>;
  /** The app has seen somebody of this name there. */
  hasSeen: (platform: string, name: string) => boolean;
}

/** Where a login's points were earned, when nothing but the login is known: where points are on, before the others. */
export const createPlatformsOf =
  ({ store, hasSeen }: Deps): PlatformsOf =>
  login => {
    const isOn = (id: string) => own(store.settings.sendaroBot.points.platforms, id) === true;
    const likely = [...PLATFORMS.filter(isOn), ...PLATFORMS.filter(id => !isOn(id))];
    // YouTube's names begin with an @.
    const known = likely.filter(id => hasSeen(id, login) || hasSeen(id, `@${login}`));
    return known.length > 0 ? known : likely.slice(0, 1);
  };
