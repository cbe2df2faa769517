/*
 * Settings page for the on-stream pill that shows whether chat is read aloud. The page reads the
 * pill and read-aloud settings, sums them up as a standing in the page head, and sends each edit
 * through one `change` function. The standing can carry a remedy, and its button may use that same
 * function to point the pill at another chat.
 */
import type { Settings } from '#shared/settings/index.ts';
import { READ_ALOUD_PLATFORMS } from '#shared/speechCatalog.ts';
import { Field, SectionCard, SelectMenu, SwitchRow } from '../../components/controls/index.ts';
import { Slider, SourceCard } from '../../components/look/index.ts';
import { PageHead, type Standing, standsOff, standsOn } from '../../components/page/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { openTab } from '../../services/pageEvents.ts';
import { chatLabel, enabledChats } from './audience/audiences.ts';

/** Without read-aloud there, the pill stays away. */
function pillStanding(
  { enabled, platform }: Settings['ttsPill'],
  chats: Settings['tts'],
  show: (platform: string) => void,
): Standing {
  // The checks go from strongest to weakest: a pill that is off is reported as such whatever the
  // chats do, and only then does its chat matter. If that chat isn't read aloud, the first one
  // that is gets offered as a one-click switch. With none enabled, the button opens the page for
  // who gets read.
  const chat = chatLabel(platform);
  if (!enabled) return standsOff(t('The pill is off'));
  if (chats[platform]?.enabled) return standsOn(t('Viewers see who is read on {chat}', { chat }));
  const [other] = enabledChats(chats);
  return standsOn(t('The pill is hidden right now'), [
    {
      says: t("{chat} isn't read aloud just now, so the pill is hidden.", { chat }),
      way: other
        ? { label: t('Show {chat}', { chat: chatLabel(other) }), go: () => show(other) }
        : { label: t('Who gets read'), go: () => openTab('ttsAudience') },
    },
  ]);
}

/** The pill that tells viewers whether chat is read aloud, and whose. */
export default function PillPage() {
  const { updateGlobalSettings } = useAppWindow();
  const pill = useSetting('ttsPill');
  // Saves the whole pill with the patch on top, so a change of `scale` to 1.5 keeps the platform
  // and the delay.
  const change = (patch: Partial<typeof pill>) => updateGlobalSettings({ ttsPill: { ...pill, ...patch } });
  // `useSetting('tts')` is a hook called inside the markup, so this element must not become
  // conditional. The delay is stored in milliseconds but set in seconds: 2500 shows as 2.5, and
  // moving to 3.5 saves 3500. Rounding keeps the stored number whole.
  return (
    <>
      <PageHead
        standing={pillStanding(pill, useSetting('tts'), platform => change({ platform }))}
        toggle={{
          name: t('Show the pill on stream'),
          isOn: pill.enabled,
          // Changes only `enabled`, so the platform, size and delay are still there when the pill
          // is turned on again.
          turn: enabled => change({ enabled }),
        }}
      />
      <SectionCard
        title={t('TTS pill')}
        hint={t('Tells viewers whether chat is read aloud, and whose messages.')}
      >
        <Field label={t('Shows read-aloud of')}>
          <SelectMenu
            size="md"
            value={pill.platform}
            options={READ_ALOUD_PLATFORMS.map(value => ({
              value,
              label: <span translate="no">{chatLabel(value)}</span>,
            }))}
            onChange={platform => change({ platform })}
          />
        </Field>
        <Slider
          label={t('Size')}
          min={0.5}
          max={3}
          step={0.05}
          suffix="×"
          value={pill.scale}
          onChange={scale => change({ scale })}
        />
        <SwitchRow
          label={t('Also say "OFF" when OBS starts')}
          hint={t(
            'While chat isn\'t read aloud. When reading ends, "OFF" always shows before the pill goes.',
          )}
          checked={pill.showWhenOff}
          onChange={showWhenOff => change({ showWhenOff })}
        />
        <Slider
          label={t('"OFF" stays for')}
          min={0}
          max={30}
          step={0.5}
          suffix={t('sec')}
          value={pill.offDelayMs / 1000}
          onChange={seconds => change({ offDelayMs: Math.round(seconds * 1000) })}
        />
      </SectionCard>
      <SourceCard address="/?obs=tts" />
    </>
  );
}
