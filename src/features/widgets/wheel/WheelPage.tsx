/*
 * Edits the wheel's entries, sounds and look, and spins it. Changes go through `change` into the
 * `wheel` section. A spin first waits for `saved`, then asks the app, which picks the winner and
 * tells how long the wheel turns; the page only times its message by that. `useSpinButton` keeps
 * the status text, the pending message and the lock against a second click, and `say` is where all
 * three are settled.
 */
import './wheelPage.css';
import { useEffect, useRef, useState } from 'react';
import { DEFAULTS } from '#shared/settings/index.ts';
import { isOnWheel, type WheelEntry } from '#shared/settings/wheel.ts';
import { Field, SectionCard, SegmentedControl } from '../../../components/controls/index.ts';
import { LookEditor, lookFields, SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { useSection } from '../page/useSection.ts';
import { EntryList } from './EntryList.tsx';
import type { WheelLook } from './WheelDisc.tsx';

/** Spins the wheel, and tells what comes of it. */
function useSpinButton() {
  const { saved } = useAppWindow();
  const [status, setStatus] = useState('');
  const landing = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A ref and not state: a second click sees the new value at once, even before the next render.
  const isSpinning = useRef(false);
  // Drops the pending message when the page is left.
  useEffect(() => () => clearTimeout(landing.current), []);

  // Ends a spin, whichever way it went: cancels the pending message, frees the button and shows
  // the last word. An empty text just clears the line.
  function say(text: string) {
    clearTimeout(landing.current);
    isSpinning.current = false;
    setStatus(text);
  }
  async function spin() {
    // A second click would be refused, and that be said in place of the winner.
    if (isSpinning.current) return;
    // Set before the first `await`, or a second click could slip in while the changes are being
    // saved. Every way out from here leads to `say`, which frees the button again.
    isSpinning.current = true;
    // The wheel that spins is the one that the app has.
    if (!(await saved())) return say('');
    try {
      const { winner, durationMs } = await apiRequest('POST /api/wheel/spin', { body: {} });
      // Not through `say`, which would free the button while the wheel still turns.
      setStatus(t('Spinning… lands on "{winner}"', { winner }));
      // The last argument is handed to `say`. With a duration of 6000, "Landed on" replaces
      // "Spinning…" after 6 seconds.
      landing.current = setTimeout(say, durationMs, t('Landed on "{winner}"', { winner }));
    } catch (error) {
      say((error as Error).message || t("The spin didn't start. Try again."));
    }
  }
  return { status, spin, clear: () => say('') };
}

/** The wheel's entries and its look. */
export default function WheelPage() {
  const { section, change } = useSection('wheel');
  const { items, overlay: look } = section;
  const { status, spin, clear } = useSpinButton();
  // Puts the changed fields over the whole look, so that changing one field keeps the others.
  const edit = (fields: Partial<WheelLook>) => change({ overlay: { ...look, ...fields } });
  const { slider, toggle } = lookFields(look, edit);
  const canSpin = items.filter(isOnWheel).length >= 2;
  const named = items.filter(({ label }) => label.trim()).length;
  // Tells the first thing to put right: names come before weights. Two named entries with weights
  // 1 and 0 give `named` 2, and so the hint about weights. It shows only while the wheel can't
  // spin and there is no status.
  const missing =
    named < 2
      ? t('The wheel needs at least two named entries to spin.')
      : t('Give at least two entries a weight above 0.');

  // Clears the status first, since it may name a winner that the new list no longer has. A "Landed
  // on" still pending is cancelled too.
  function changeItems(next: WheelEntry[]) {
    clear();
    change({ items: next });
  }

  return (
    <>
      <SectionCard
        title={t('Spin wheel')}
        hint={t(
          'Spin from here, or from an action with the Wheel: Spin step (a chat command or a channel-point redeem).',
        )}
      >
        <EntryList items={items} onChange={changeItems} />
        <div className="sd-line">
          <button type="button" className="ui-btn" disabled={!canSpin} onClick={spin}>
            {t('Spin now')}
          </button>
          <span className="sd-hint" role="status">
            {status || (!canSpin && missing)}
          </span>
        </div>
        {toggle('sound', t('Spin sounds'), t('Ticking ratchet while spinning plus a fanfare on the winner.'))}
        {look.sound && slider('soundVolume', t('Sound volume'), 0, 100, { isPart: true, step: 5 })}
      </SectionCard>
      <LookEditor
        id="wheelLook"
        look={look}
        onChange={edit}
        hint={t("Each entry's slice color is set beside it in the list above.")}
        onReset={() => {
          // Only the fields that this card edits. The sound settings live in the same `overlay`
          // but belong to the card above, and a full reset would change them too.
          const { size, fontSize, fontFamily, longLabels } = DEFAULTS.settings.wheel.overlay;
          edit({ size, fontSize, fontFamily, longLabels });
        }}
      >
        {slider('size', t('Wheel size'), 240, 1000, { step: 20 })}
        {slider('fontSize', t('Text size'), 9, 36)}
        <Field
          label={t('Long labels')}
          hintInline={
            look.longLabels === 'shrink'
              ? t('Smaller text so more fits; very long ones still end in …')
              : t('Same text size on every slice; long ones end in …')
          }
        >
          <SegmentedControl
            value={look.longLabels}
            onChange={longLabels => edit({ longLabels })}
            options={[
              { value: 'shorten', label: t('Shorten') },
              { value: 'shrink', label: t('Shrink to fit') },
            ]}
          />
        </Field>
      </LookEditor>
      <SourceCard
        address="/?view=wheel"
        hint={t('In OBS it stays empty until a spin, then fades out after the winner is shown.')}
      />
    </>
  );
}
