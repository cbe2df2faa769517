/*
 * Warns that the currency is off and offers to turn it on, then renders nothing once the setting
 * reads as enabled.
 */
import { Notice, NoticeButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { useBotEdits } from '../useBot.ts';

/** Where viewers need points for something that is on, while nobody earns any. */
export function NeedsCurrency() {
  const { points } = useSetting('sendaroBot');
  // Called before the early return, because React needs the same hooks in the same order on every
  // render.
  const { patchIn } = useBotEdits();
  if (points.enabled) return null;
  return (
    <Notice
      tone="warning"
      action={
        <NoticeButton isMain onClick={() => patchIn('points', { enabled: true })}>
          {t('Turn on the currency')}
        </NoticeButton>
      }
    >
      {t('The currency is off, so viewers earn nothing for this.')}
    </Notice>
  );
}
