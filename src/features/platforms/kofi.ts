import type { KofiSwitches } from '#shared/contract/tips.ts';
import { t } from '../../i18n/index.ts';
import { usePage } from '../../live/index.tsx';
import { tryChange } from '../../live/tryChange.ts';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';

/** Saves some of Ko-fi's settings; false when that failed, of which the streamer is told. */
export function useSaveKofi() {
  const { live } = usePage();
  return async ({
    verificationToken,
    ...switches
  }: Partial<KofiSwitches> & { verificationToken?: string }) => {
    const isSaved = await tryChange(live.kofi, switches, async () => {
      const body = verificationToken === undefined ? switches : { ...switches, verificationToken };
      const failMessage = t('That change was not saved');
      return (await apiPostWithToast('POST /api/kofi/config', { body, failMessage })) && switches;
    });
    // The first token switches Ko-fi on.
    const view = isSaved && (await apiRequest('GET /api/kofi/config').catch(() => null));
    if (view) live.kofi.set(view);
    return isSaved;
  };
}
