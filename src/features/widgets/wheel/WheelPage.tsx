import './wheelPage.css';
import { useEffect, useRef, useState } from 'react';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { WheelEntry } from '#shared/settings/wheel.ts';
import { useAppWindow } from '../../../app/state/index.tsx';
import { Field, SectionCard, SegmentedControl, SwitchRow } from '../../../components/controls/index.ts';
import { CopyUrlRow, LookEditor, Slider, SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { apiRequest } from '../../../services/api.ts';
import { useSection } from '../page/useSection.ts';
import { EntryList } from './EntryList.tsx';
import type { WheelLook } from './WheelDisc.tsx';

const USUAL_MS = 6000;

/** Spins the wheel, and tells what comes of it. */
function useSpinButton() {
  const { saved } = useAppWindow();
  const [status, setStatus] = useState('');
  const landing = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(landing.current), []);

  function say(text: string) {
    clearTimeout(landing.current);
    setStatus(text);
  }
  async function spin() {
    // The wheel that spins is the one that the app has.
    if (!(await saved())) return;
    try {
      const { winner, durationMs = USUAL_MS } = await apiRequest('POST /api/wheel/spin', { body: {} });
      say(t('Spinning… lands on "{winner}"', { winner }));
      landing.current = setTimeout(setStatus, durationMs, t('Landed on "{winner}"', { winner }));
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
  const edit = (fields: Partial<WheelLook>) => change({ overlay: { ...look, ...fields } });
  const canSpin = items.filter(({ label }) => label.trim()).length >= 2;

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
        <div className="wheel-spin">
          <button type="button" className="ui-btn" disabled={!canSpin} onClick={spin}>
            {t('Spin now')}
          </button>
          <span className="sd-hint" role="status">
            {status || (!canSpin && t('The wheel needs at least two named entries to spin.'))}
          </span>
        </div>
        <SwitchRow
          label={t('Spin sounds')}
          hint={t('Ticking ratchet while spinning plus a fanfare on the winner.')}
          checked={look.sound}
          onChange={sound => edit({ sound })}
        />
        {look.sound && (
          <Slider
            label={t('Sound volume')}
            min={0}
            max={100}
            step={5}
            suffix="%"
            value={Math.round(look.soundVolume * 100)}
            onChange={percent => edit({ soundVolume: percent / 100 })}
          />
        )}
      </SectionCard>
      <SourceCard>
        <CopyUrlRow
          label={t('Wheel overlay')}
          url={`${PC_ORIGIN}/?view=wheel`}
          hint={t('In OBS it stays empty until a spin, then fades out after the winner is shown.')}
        />
      </SourceCard>
      <LookEditor
        look={look}
        onChange={edit}
        hint={t("Each entry's slice color is set beside it in the list above.")}
        onReset={() => {
          const { size, fontSize, fontFamily, longLabels } = DEFAULTS.settings.wheel.overlay;
          edit({ size, fontSize, fontFamily, longLabels });
        }}
      >
        <Slider
          label={t('Wheel size')}
          min={240}
          max={1000}
          step={20}
          suffix="px"
          value={look.size}
          onChange={size => edit({ size })}
        />
        <Slider
          label={t('Text size')}
          min={9}
          max={36}
          suffix="px"
          value={look.fontSize}
          onChange={fontSize => edit({ fontSize })}
        />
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
    </>
  );
}
