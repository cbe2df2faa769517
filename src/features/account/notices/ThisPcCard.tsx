/*
 * Shows the card for pop-ups on this PC: two switches, a test button and the outcome of the test.
 * The switches hold no state here; each hands its one changed field to `onPc` and shows whatever
 * comes back in `pc`. Only the test is the card's own, with a busy flag and the last result. The
 * wording follows the operating system in `pc.os`.
 */
import { BellRing } from 'lucide-react';
import { useState } from 'react';
import type { NoticesView } from '#shared/contract/notifications.ts';
import { Notice, SectionCard, SwitchRow } from '../../../components/controls/index.ts';
import { BusyIcon, Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import type { PcPatch } from './choices.ts';
import { SaveStateChip } from './SaveStateChip.tsx';
import type { SaveState } from './useChoices.ts';

/**
 * Told apart by whether `error` is there: the request failed, as against a request that went well
 * and says if the pop-up was shown.
 */
type Result = { shown: boolean } | { error: string };

/**
 * Even `shown: true` gets a text for someone who saw nothing, as the system can hold a pop-up back
 * after it was sent.
 */
function resultText(result: Result, isMac: boolean) {
  if ('error' in result) return t("That didn't work: {error}", result);
  if (!result.shown) {
    return isMac
      ? t("Your Mac didn't show it: notifications may be off for Sendaro.")
      : t("Windows didn't show it: notifications may be off for Sendaro.");
  }
  return isMac
    ? t("Sent. Didn't see it? Your Mac may have notifications off for Sendaro, or Focus is on.")
    : t("Sent. Didn't see it? Windows may have notifications off for Sendaro, or Do not disturb is on.");
}

interface ThisPcCardProps {
  pc: NoticesView;
  onPc: (patch: PcPatch) => void;
  saves: SaveState;
}

/** Pop-ups at all, and whether they work. */
export function ThisPcCard({ pc, onPc, saves }: ThisPcCardProps) {
  // `sound` keeps its saved value while pop-ups are off: with `popups` false and `sound` true the
  // switch shows off and can't be changed, and it comes back on with the pop-ups.
  const { popups, sound } = pc.prefs;
  // Anything but `darwin` gets the Windows wording.
  const isMac = pc.os === 'darwin';
  const [isBusy, setBusy] = useState(false);
  const [result, setResult] = useState<Result | null>(null);

  async function test() {
    setBusy(true);
    // The `catch` turns a failure into a result, so the line that ends the busy state is reached
    // either way and the button works again.
    setResult(
      await apiRequest('POST /api/notifications/test').catch((error: Error) => ({ error: error.message })),
    );
    setBusy(false);
  }

  return (
    <SectionCard
      title={t('On this PC')}
      hintInline={t('Pop-ups in the corner of your screen, even when Sendaro is behind your game.')}
      action={<SaveStateChip {...saves} />}
    >
      <SwitchRow
        label={isMac ? t('Mac pop-ups') : t('Windows pop-ups')}
        hintInline={t(
          'A small notice when something needs you, like a platform dropping. Choose which ones below.',
        )}
        checked={popups}
        onChange={on => onPc({ popups: on })}
      />
      <Collapse show={!popups}>
        <p className="sd-hint">
          {t('Every pop-up is off. Notices still show in the bell at the top of the app.')}
        </p>
      </Collapse>
      <SwitchRow
        label={t('Play a sound')}
        hintInline={
          isMac
            ? t("Your Mac's notification sound with each pop-up.")
            : t("Windows' notification sound with each pop-up.")
        }
        checked={popups && sound}
        disabled={!popups}
        onChange={on => onPc({ sound: on })}
      />
      <button type="button" className="ui-btn-secondary" disabled={!popups || isBusy} onClick={test}>
        <BusyIcon icon={BellRing} size={14} busy={isBusy} />
        {t('Send a test pop-up')}
      </button>
      {result && popups && (
        <Notice
          tone={'error' in result ? 'danger' : 'info'}
          action={
            !('error' in result) && (
              <button
                type="button"
                className="ui-btn-secondary ui-btn-sm"
                onClick={() => apiRequest('POST /api/notifications/open-os-settings').catch(() => {})}
              >
                {isMac ? t('Open Mac notification settings') : t('Open Windows notification settings')}
              </button>
            )
          }
        >
          {resultText(result, isMac)}
        </Notice>
      )}
    </SectionCard>
  );
}
