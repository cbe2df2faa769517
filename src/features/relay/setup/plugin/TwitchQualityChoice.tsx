/*
 * Offers a choice between one upload and two, folded under a Compare button, and stores it as the
 * relay's `obsMode`. A click in the list only sets `pending`; nothing is sent until the confirm
 * button calls `save`, which switches to the other mode. The stored mode comes back through the
 * `relay` prop, and `isOn`, `current` and the hints are worked out from it on each render. While a
 * stream is coming in or being held, the list is disabled and a hint says to wait.
 */
import { Check, ChevronDown, X } from 'lucide-react';
import { useState } from 'react';
import { PickList } from '../../../../components/controls/index.ts';
import { Collapse } from '../../../../components/motion/index.ts';
import { msg, t } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { isIncoming } from '../frame/index.ts';
import { placesOf } from '../pieces/index.ts';

/**
 * 'two' stands for the `obsMode` "plugin", 'one' for whatever else is stored there.
 */
type Uploads = 'one' | 'two';

/**
 * The texts pass through `t()` only at render, not here. Each text is also the React key of its
 * point, so two points of one choice must not share the same wording.
 */
const CHOICES = [
  {
    value: 'one',
    title: msg('Off: one upload'),
    points: [
      [true, msg('One upload from OBS, the least work for your PC and internet')],
      [true, msg('Disconnect protection covers Twitch too')],
      [true, msg('You can stop Twitch on its own while live')],
      [false, msg('Twitch decides if viewers can pick a quality')],
    ],
  },
  {
    value: 'two',
    title: msg('On: two uploads'),
    points: [
      [true, msg('Twitch viewers can pick a quality')],
      [false, msg('Two uploads, so you need more upload speed')],
      [false, msg('Your graphics card makes the extra versions')],
      [false, msg('Twitch sets your video settings in OBS')],
      [false, msg('If your internet drops, Twitch can go offline')],
      [false, msg('To stop Twitch, you have to end the whole stream')],
    ],
  },
] as const satisfies readonly {
  value: Uploads;
  title: string;
  /**
   * The boolean picks the icon: true gets a check mark and `data-good`, false gets a cross.
   */
  points: readonly (readonly [boolean, string])[];
}[];

/** Whether OBS streams to Twitch itself, so that Twitch can offer several qualities, or sends one stream for all. */
export function TwitchQualityChoice({ relay }: { relay: RelayState }) {
  const { status, settings, setRelay } = relay;
  // These hooks have to stay above the early return below, because React needs the same hooks in
  // the same order on each render.
  const [isOpen, setOpen] = useState(false);
  // Null as long as the pick equals the stored mode, which also hides the confirm buttons.
  const [pending, setPending] = useState<Uploads | null>(null);
  // Lives only as long as this component is mounted, so the hint about pointing OBS at Sendaro is
  // gone after a reload.
  const [wasTurnedOff, setTurnedOff] = useState(false);
  const isOn = settings.obsMode === 'plugin';
  // A held main feed locks the choice too, even with nothing incoming. A `holdingSince` that is
  // missing or 0 means not held.
  const isLocked = isIncoming(status) || (status?.feeds.main.holdingSince ?? 0) > 0;
  const current: Uploads = isOn ? 'two' : 'one';

  // Whoever has it on can always turn it off.
  if (!isOn && !placesOf(status).some(({ platform }) => platform === 'twitch')) return null;
  // `isOn` is still the value from before the click. With it on, this sends "manual" and sets
  // `wasTurnedOff` to true; with it off, it sends "plugin" and clears that flag. The request isn't
  // awaited, so until `settings` changes the list falls back to the old mode, and the hint for
  // turning it off waits for `isOn` to become false.
  function save() {
    void setRelay({ obsMode: isOn ? 'manual' : 'plugin' });
    setTurnedOff(isOn);
    setPending(null);
  }
  return (
    <section className="sd-list guide-twitch" aria-label={t("Keep Twitch's quality options")}>
      <div className="guide-offer">
        <div>
          <b>{t("Keep Twitch's quality options")}</b>
          <p className="sd-hint">
            {isLocked
              ? t('You can change this after the stream.')
              : isOn
                ? t('On: Twitch viewers can pick a quality, with two uploads from OBS.')
                : t('Off: one upload from OBS goes to all your platforms.')}
          </p>
        </div>
        <button
          type="button"
          className="ui-btn-ghost ui-btn-sm"
          aria-expanded={isOpen}
          onClick={() => {
            setOpen(!isOpen);
            // Folding or unfolding drops a pick that wasn't confirmed, so the list opens on the
            // stored mode again.
            setPending(null);
          }}
        >
          {t('Compare')}
          <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
        </button>
      </div>
      <Collapse show={isOpen} className="sd-stack">
        <p className="sd-hint">
          {t(
            'Twitch calls this Enhanced Broadcasting. Only Twitch changes: your other platforms work the same either way.',
          )}
        </p>
        <PickList<Uploads>
          label={t("Keep Twitch's quality options")}
          value={pending ?? current}
          disabled={isLocked}
          column={200}
          choices={CHOICES.map(({ value, title, points }) => ({
            value,
            title: t(title),
            tag: value === current ? t('On now') : undefined,
            note: (
              <span className="guide-points">
                {points.map(([isGood, text]) => (
                  <span key={text} data-good={isGood || undefined}>
                    {isGood ? <Check size={13} aria-hidden="true" /> : <X size={13} aria-hidden="true" />}
                    {t(text)}
                  </span>
                ))}
              </span>
            ),
          }))}
          onPick={value => setPending(value === current ? null : value)}
        />
        {pending && (
          <div className="sd-line">
            <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => setPending(null)}>
              {t('Not now')}
            </button>
            <button type="button" className="ui-btn ui-btn-sm" onClick={save}>
              {isOn ? t('Turn off') : t('Turn on')}
            </button>
          </div>
        )}
      </Collapse>
      {isOn && !isLocked && (
        <p className="sd-hint">
          {t(
            'It needs the Sendaro plugin in OBS, and Enhanced Broadcasting turned on in OBS: Settings, Stream. The Sendaro panel in OBS checks that OBS streams to Twitch.',
          )}
        </p>
      )}
      {wasTurnedOff && !isOn && !isLocked && (
        <p className="sd-hint" role="status">
          {t('Next, press Point OBS at Sendaro in the Sendaro panel in OBS.')}
        </p>
      )}
    </section>
  );
}
