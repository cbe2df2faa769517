/*
 * Asks how the streamer goes live from a phone and stores the answer in the relay settings. The
 * stored answer then decides what is drawn: a streaming app leads on to the phone guide, anything
 * else keeps the question on screen. The number of usable platforms shapes the wording and which
 * answer is recommended.
 */
import { PickList, StatusPill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { useSetupChecklist } from '../checklist.tsx';
import type { SetupPlatform } from '../platforms.ts';

interface PhoneStepProps {
  usable: readonly SetupPlatform[];
  /** Opens the guide for phones. */
  onGuide: () => void;
}

/** How a phone goes live decides what else there is to do. */
export function PhoneStep({ usable, onGuide }: PhoneStepProps) {
  const { updateSetting } = useAppWindow();
  const { phoneApp } = useSetting('relay');
  const { touch } = useSetupChecklist();
  const hasSeveral = usable.length > 1;
  // Undefined when no platform is usable; the title below then falls back to the general wording.
  const [only] = usable;

  function choose(next: string) {
    touch();
    // Builds on the old relay settings, so the other fields, such as the streaming app read
    // elsewhere in setup, survive the change.
    updateSetting('relay', old => ({ ...old, phoneApp: next }));
  }

  // Only "app" has a follow-up here. Picking "own" is stored too, but this component goes on
  // showing the list.
  if (phoneApp === 'app') {
    return (
      <>
        <p>{t('Next, in the Setup guide: pick Moblin, IRL Pro or Larix and add your stream to it.')}</p>
        <button type="button" className="ui-btn" onClick={onGuide}>
          {t('Set up my phone')}
        </button>
      </>
    );
  }
  // Exactly one of the two is recommended. With one platform it is that platform's own app; with
  // two or more it is the streaming app, which can serve them all at once.
  const choices = [
    {
      id: 'own',
      title:
        only && !hasSeveral
          ? t('The {platform} app', { platform: only.label })
          : t("Each platform's own app"),
      note: hasSeveral
        ? t("Go live on one at a time. Chat from the one you're live on shows here.")
        : t('Go live in it like you always do. Your comments show here.'),
      isBest: !hasSeveral,
    },
    {
      id: 'app',
      title: t('A streaming app'),
      note: t(
        'Moblin, IRL Pro or Larix sends one stream to all your platforms at once, through Sendaro Cloud.',
      ),
      isBest: hasSeveral,
    },
  ];
  return (
    <PickList
      label={t('How do you go live from your phone?')}
      value={null}
      choices={choices.map(({ id, title, note, isBest }) => ({
        value: id,
        title,
        note,
        badge: isBest && (
          <StatusPill tone="accent" dot={false}>
            {t('Recommended')}
          </StatusPill>
        ),
      }))}
      onPick={choose}
    />
  );
}
