import './emoteWallPage.css';
import { platformIds } from '#shared/platforms/list.ts';
import { useStreamAppWords } from '../../../app/useStreamAppWords.ts';
import {
  Field,
  PlatformTogglePills,
  SectionCard,
  SegmentedControl,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { CopyUrlRow, Slider, SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { useSection } from '../page/useSection.ts';
import { type Mode, type Motion, modeOf, motionOf } from './particles.ts';

const modes = (): { value: Mode; label: string }[] => [
  { value: 'float', label: t('Float up') },
  { value: 'rain', label: t('Rain down') },
  { value: 'zoom', label: t('Zoom in') },
];

/** How emotes move in the chosen direction; each keeps its own. */
function MotionFields({
  mode,
  motion,
  onChange,
}: {
  mode: Mode;
  motion: Motion;
  onChange: (motion: Motion) => void;
}) {
  const label = modes().find(({ value }) => value === mode)!.label;
  const set = (fields: Partial<Motion>) => onChange({ ...motion, ...fields });
  return (
    <section className="emote-motion">
      <h3>{t('{mode} motion', { mode: label })}</h3>
      {mode === 'zoom' ? (
        <>
          <Slider
            label={t('Zoom amount')}
            hint={t('How large emotes grow as they reach the camera.')}
            min={150}
            max={500}
            step={10}
            suffix="%"
            value={Math.round((motion.zoomScale ?? 2.4) * 100)}
            onChange={percent => set({ zoomScale: percent / 100 })}
          />
          <Slider
            label={t('Scatter')}
            hint={t('How far emotes spread out from the center as they fly toward the screen.')}
            min={0}
            max={400}
            step={10}
            suffix="px"
            value={motion.scatterPx}
            onChange={scatterPx => set({ scatterPx })}
          />
        </>
      ) : (
        <Slider
          label={t('Horizontal drift')}
          hint={t('How far particles sway sideways as they travel.')}
          min={0}
          max={300}
          step={10}
          suffix="px"
          value={motion.driftPx}
          onChange={driftPx => set({ driftPx })}
        />
      )}
      <Slider
        label={t('Spin')}
        hint={t("Max rotation over a particle's lifetime. 0 keeps emotes upright.")}
        min={0}
        max={720}
        step={30}
        suffix="°"
        value={motion.spinDeg}
        onChange={spinDeg => set({ spinDeg })}
      />
    </section>
  );
}

/** Which emotes fly over the screen, and how. */
export default function EmoteWallPage() {
  const { section: wall, change } = useSection('emoteWall');
  const { source } = useStreamAppWords();
  const mode = modeOf(wall);
  return (
    <>
      <SectionCard
        title={t('Emote wall')}
        hint={t('Every emote that viewers post in chat floats across the screen.')}
      >
        <SwitchRow label={t('Enabled')} checked={wall.enabled} onChange={enabled => change({ enabled })} />
        <Field label={t('Platforms')} hint={t('Only emotes from enabled platforms hit the wall.')}>
          <PlatformTogglePills
            keys={platformIds({ kind: 'streaming', feature: 'events', order: 'overlay' })}
            value={wall.platforms}
            onChange={patch => change({ platforms: { ...wall.platforms, ...patch } })}
          />
        </Field>
        <SwitchRow
          label={t('Unicode emoji')}
          hint={t(
            'Emoji typed in chat float too. This is how YouTube chat joins in; TikTok fan-club stickers and sub emotes already hit the wall on their own.',
          )}
          checked={wall.emojiFromText}
          onChange={emojiFromText => change({ emojiFromText })}
        />
        <SwitchRow
          label={t('Test emotes in preview')}
          hint={t(
            'Spawns sample emotes in the preview panel here so you can tune motion. The live {source} never shows them.',
            { source },
          )}
          checked={wall.previewSamples}
          onChange={previewSamples => change({ previewSamples })}
        />
        <SwitchRow
          label={t('TikTok gift icons')}
          hint={t('TikTok gifts burst their artwork onto the wall, one per repeat.')}
          checked={wall.tiktokGifts}
          onChange={tiktokGifts => change({ tiktokGifts })}
        />
        <Field
          label={t('Direction')}
          hint={t(
            'Zoom in scatters emotes across the frame and grows them toward the camera. Each direction keeps its own motion settings below.',
          )}
        >
          <SegmentedControl value={mode} options={modes()} onChange={value => change({ mode: value })} />
        </Field>
        <MotionFields
          mode={mode}
          motion={motionOf(wall, mode)}
          onChange={motion => change({ modes: { ...wall.modes, [mode]: motion } })}
        />
        <Slider
          label={t('Emote size')}
          min={24}
          max={200}
          step={4}
          suffix="px"
          value={wall.size}
          onChange={size => change({ size })}
        />
        <Slider
          label={t('Size variation')}
          hint={t('How much particle sizes vary around the base size.')}
          min={0}
          max={100}
          step={5}
          suffix="%"
          value={Math.round(wall.sizeJitter * 100)}
          onChange={percent => change({ sizeJitter: percent / 100 })}
        />
        <Slider
          label={t('Travel time (ms)')}
          min={2000}
          max={15_000}
          step={500}
          value={wall.durationMs}
          onChange={durationMs => change({ durationMs })}
        />
        <Slider
          label={t('Burst spacing')}
          hint={t('Gap between particles when a gift combo or emote spam bursts. 0 spawns them all at once.')}
          min={0}
          max={500}
          step={20}
          suffix="ms"
          value={wall.staggerMs}
          onChange={staggerMs => change({ staggerMs })}
        />
        <Slider
          label={t('Opacity')}
          min={10}
          max={100}
          step={5}
          suffix="%"
          value={Math.round(wall.opacity * 100)}
          onChange={percent => change({ opacity: percent / 100 })}
        />
        <Slider
          label={t('Max on screen')}
          min={10}
          max={200}
          step={5}
          value={wall.maxParticles}
          onChange={maxParticles => change({ maxParticles })}
        />
        <Slider
          label={t('Max per message')}
          hint={t(
            'Caps emote-spam messages. Gift combos are capped by Max on screen instead, so every repeat shows.',
          )}
          min={1}
          max={20}
          value={wall.maxPerMessage}
          onChange={maxPerMessage => change({ maxPerMessage })}
        />
      </SectionCard>
      <SourceCard>
        <CopyUrlRow
          label={t('Emote wall overlay')}
          url={`${PC_ORIGIN}/?view=emotewall`}
          hint={t('Full-screen and see-through. Reacts to real chat; only the preview shows samples.')}
        />
      </SourceCard>
    </>
  );
}
