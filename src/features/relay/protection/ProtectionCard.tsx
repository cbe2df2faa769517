/*
 * Shows the switch for disconnect protection, explains in three steps what a drop looks like, and
 * lets the streamer set how long to wait. The saved settings say whether it is on, the relay's
 * status says whether it works, and the pill, the notices and the wait box are all derived from
 * the two on each render. Changes go out through `setRelay`; the card itself keeps only whether a
 * switch is being saved. The steps are exported on their own and need no relay, so they can serve
 * as a sample too.
 */
import { ArrowRight } from 'lucide-react';
import { Fragment, useState } from 'react';
import { clamp, toNumber } from '#shared/settings/rules.ts';
import { capitalize, streamAppName } from '#shared/streamApps/index.ts';
import {
  ConnectionStatePill,
  Notice,
  NumberBox,
  SectionCard,
  Switch,
} from '../../../components/controls/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';
import { TurnOn } from '../TurnOn.tsx';
import { EndsUnheard, useHearsEnd } from './EndsUnheard.tsx';
import { protectionNotice } from './whyNotProtected.ts';

/**
 * The fallback when the saved value gives no usable number.
 */
const USUAL_MIN = 5;
const LONGEST_MIN = 30;

/**
 * Whole minutes from 1 to 30. NaN and anything that rounds to 0 become 5, because `||` takes both
 * for missing; 2.4 gives 2, 45 gives 30 and -3 gives 1.
 */
const holdMinutes = (saved: unknown) => clamp(Math.round(toNumber(saved)) || USUAL_MIN, 1, LONGEST_MIN);

/**
 * Plain values instead of the relay, so the steps can be drawn with made-up ones.
 */
interface StepsProps {
  minutes: number;
  src: string;
  isCloud: boolean;
  hearsEnd: boolean;
}

/** What happens when the stream drops, in three steps. */
export function Steps({ minutes, src, isCloud, hearsEnd }: StepsProps) {
  // The titles serve as React keys below, so no two of them may read the same.
  const steps = [
    {
      // Without internet, this PC reaches no platform either.
      title: capitalize(isCloud ? t('{src} or your internet drops', { src }) : t('{src} drops', { src })),
      text: t("Your platforms don't end the stream."),
    },
    {
      title: t('Viewers see your BRB screen [step]'),
      text: tp(minutes, 'For up to {count} minute.', 'For up to {count} minutes.'),
    },
    {
      title: t("You're back on the same stream"),
      text: hearsEnd
        ? t('As soon as {src} reconnects. Ending the stream in {src} still ends it everywhere.', { src })
        : t('As soon as {src} reconnects.', { src }),
    },
  ];
  return (
    <ol className="protection-steps">
      {steps.map(({ title, text }, at) => (
        <Fragment key={title}>
          {at > 0 && (
            <li aria-hidden="true">
              <ArrowRight size={16} />
            </li>
          )}
          <li>
            <b>{title}</b>
            <span className="sd-hint">{text}</span>
          </li>
        </Fragment>
      ))}
    </ol>
  );
}

/** Only the program that streams can mend that. */
function suspendedText({ status }: RelayState, src: string) {
  // Without a status both are undefined, and the text is empty, which callers read as not
  // suspended.
  const { protectionSuspended, protectionMisfit } = status ?? {};
  if (!protectionSuspended) return '';
  // Any misfit but 'audio', a missing one included, gets the advice about the encoder.
  const advice =
    protectionMisfit === 'audio'
      ? t("Set {src}'s sample rate and channels back, then turn protection off and on to try again.", { src })
      : t("Set {src}'s encoder to H.264, then turn protection off and on to try again.", { src });
  return `${protectionSuspended} ${advice}`;
}

/** Keeps the platforms live through a drop. */
export function ProtectionCard({ relay }: { relay: RelayState }) {
  const { settings, setRelay, status } = relay;
  const [isSaving, setSaving] = useState(false);
  const isOn = settings.protection;
  const minutes = holdMinutes(settings.protectionHoldMin);
  const notice = protectionNotice(status);
  // With a phone as the source, the texts name its app instead of the streaming app in the
  // settings.
  const isPhone = status?.ingestSource === 'phone';
  const src = isPhone ? t("your phone's app") : streamAppName(settings.ingestApp, t);
  const suspended = suspendedText(relay, src);
  const hearsEnd = useHearsEnd(relay);
  const isProtecting = isOn && settings.enabled;
  // Three outcomes: 'error' when suspended or failed, 'connecting' for a notice that only informs,
  // and null without a notice, which lets the next line fall through to 'connected'.
  const trouble = suspended || notice?.tone === 'danger' ? 'error' : notice && 'connecting';
  const state = isProtecting ? (trouble ?? 'connected') : 'idle';
  // Suspension outranks the notice. Protection that waits for the next stream has an info notice,
  // so the pill is 'connecting' with "Starts next stream" as its label.
  const label = suspended || !isProtecting ? t('Off for now') : (notice?.short ?? t('On'));
  const doing = isOn ? t('Turn disconnect protection off') : t('Turn disconnect protection on');
  async function turn(protection: boolean) {
    // The switch shows a spinner until the save is through; its position follows the saved
    // setting, not the click.
    setSaving(true);
    await setRelay({ protection });
    setSaving(false);
  }
  return (
    <SectionCard
      title={
        <span className="relay-busy">
          {t('Disconnect protection')}
          <ConnectionStatePill state={state} label={isOn ? label : t('Off')} />
        </span>
      }
      action={
        <Switch
          checked={isOn}
          ariaLabel={t('Disconnect protection')}
          loading={isSaving}
          title={isSaving ? t('Saving…') : doing}
          onChange={turn}
        />
      }
    >
      <Steps minutes={minutes} src={src} isCloud={relay.isCloud} hearsEnd={hearsEnd} />
      {!isOn && (
        <p className="sd-hint">
          {t('Turn it on to pick your BRB screen: an animated template, or your own video or image.')}
        </p>
      )}
      {isOn && !settings.enabled && (
        <Notice tone="warning" action={<TurnOn relay={relay} />}>
          {t('Sendaro is off, so nothing keeps your platforms live. Turn it on first.')}
        </Notice>
      )}
      {isOn && notice && <Notice tone={notice.tone}>{notice.text}</Notice>}
      {isOn && suspended && <Notice tone="warning">{suspended}</Notice>}
      {isProtecting && !hearsEnd && <EndsUnheard relay={relay} minutes={minutes} />}
      {isOn && (
        <div className="relay-number-line">
          {fillSlot(
            t("If {src} doesn't come back, end the stream after {x} minutes", { src }),
            <NumberBox
              aria-label={t('Minutes to wait for {src}', { src })}
              deferred
              min={1}
              max={LONGEST_MIN}
              value={minutes}
              onChange={({ target }) => {
                // An emptied number box reports NaN. Skipping it keeps the saved minutes, where
                // saving would put 5 in their place.
                if (Number.isNaN(target.valueAsNumber)) return;
                // The floor comes before `holdMinutes`, whose fallback would turn a typed 0 into
                // 5; this way 0 becomes 1, the nearest value allowed.
                void setRelay({ protectionHoldMin: holdMinutes(Math.max(1, target.valueAsNumber)) });
              }}
            />,
          )}
        </div>
      )}
    </SectionCard>
  );
}
