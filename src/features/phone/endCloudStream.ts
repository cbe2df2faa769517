import { t } from '../../i18n/index.ts';
import { toast } from '../../services/toast.ts';
import type { RelayState } from '../relay/index.ts';
import { appWords } from './wording.ts';

/** Ends what the cloud sends, whatever sends it there, and says what came of it. False when nobody answered. */
export async function endCloudStream({ act, status }: RelayState) {
  const answer = await act('POST /api/relay/end', { failMessage: t("The stream didn't end") });
  if (!answer) return false;
  const { app } = appWords(status?.phoneApp);
  const said = answer.kicked
    ? t('Ended on every platform. Stop the stream in {app} too: it reconnects by itself.', { app })
    : answer.ended
      ? t('Ended on every platform')
      : t('Nothing was live');
  toast(said, 'info');
  return true;
}
