/*
 * Builds the one function that turns a platform on or off, whichever way its setting is saved.
 * Twitch goes through its own endpoint and Ko-fi through its own saver, while the others go
 * through updateConnection. Facebook and Rumble are asked anew after that.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import { t } from '../../i18n/index.ts';
import { type AppWindow, useAppWindow } from '../../live/index.tsx';
import { tryChange } from '../../live/tryChange.ts';
import { apiPostWithToast } from '../../services/api.ts';
import { useSaveKofi } from './kofi.ts';
import type { Panel } from './panel.ts';

const switchTwitch = ({ live }: AppWindow, eventsEnabled: boolean) =>
  tryChange(live.twitchAuth, { eventsEnabled }, async () => {
    const answer = await apiPostWithToast('POST /api/twitch/events/toggle', {
      body: { enabled: eventsEnabled },
      failMessage: t('That change was not saved'),
    });
    // When the post yields no answer, tryChange gets undefined in place of a new twitchAuth.
    return answer?.twitchAuth;
  });

/** Turns a platform's chat and alerts on or off. */
export function useSwitch({ askFacebook, rumbleAnswer }: Panel) {
  const page = useAppWindow();
  const saveKofi = useSaveKofi();

  return async (platform: PlatformId, enabled: boolean) => {
    if (platform === 'twitch') return void switchTwitch(page, enabled);
    if (platform === 'kofi') return void saveKofi({ enabled });
    // The switch follows at once, and not only with the reader's next answer.
    if (platform === 'rumble') rumbleAnswer.change(status => ({ ...status, enabled }));
    // Awaited, so that the questions below are put only once the call has settled; if it rejects,
    // neither is asked.
    await page.updateConnection(platform, { enabled });
    if (platform === 'facebook') void askFacebook();
    if (platform === 'rumble') void rumbleAnswer.ask();
  };
}
