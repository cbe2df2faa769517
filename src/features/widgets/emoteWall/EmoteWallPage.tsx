/*
 * The settings page of the emote wall. useSection gives the saved section and the function that
 * changes it, and lookFields makes sliders and switches from the two. Motion takes a longer way:
 * motionOf works out the values for the chosen direction, MotionFields edits them, and the page
 * stores the result under that direction in `modes`, so the others keep theirs.
 */
import { platformIds } from '#shared/platforms/list.ts';
import {
  CollapsibleCard,
  Field,
  PlatformTogglePills,
  SectionCard,
  SegmentedControl,
} from '../../../components/controls/index.ts';
import { chosenLabel, lookFields, SourceCard } from '../../../components/look/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useConnected } from '../../../live/useConnected.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { useSection } from '../page/useSection.ts';
import { type Mode, type Motion, modeOf, motionOf } from './particles.ts';
import { emoteWallStanding } from './standing.ts';

/**
 * A function and not a constant, so that the labels are translated at each call instead of once
 * when the module loads.
 */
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
  /**
   * Comes from motionOf, which starts with the built-in motion of the mode, so the fields drawn
   * for that mode have a value even when nothing was saved.
   */
  motion: Motion;
  /**
   * Gets the whole motion and not just the field that changed, because the page puts it in place
   * of what the direction had.
   */
  onChange: (motion: Motion) => void;
}) {
  // The lookup can't miss, since modes() has an entry for each of the three values of Mode.
  const label = modes().find(({ value }) => value === mode)!.label;
  // Spreading the motion first keeps the other fields. With a drift of 120, turning the spin in
  // 'rain' from 360 to 90 hands over { driftPx: 120, spinDeg: 90 }. Once saved, both win over a
  // driftPx or spinDeg stored for all directions, as motionOf spreads the direction's own values
  // last.
  const set = (fields: Partial<Motion>) => onChange({ ...motion, ...fields });
  // Required only quiets the types: a motion for 'float' or 'rain' starts without zoomScale and
  // scatterPx. Their sliders must therefore stay inside the zoom branch below, and the one for
  // driftPx outside it.
  const { slider } = lookFields(motion as Required<Motion>, set);
  return (
    <section className="sd-well sd-stack">
      <h3>{t('{mode} motion', { mode: label })}</h3>
      {mode === 'zoom' ? (
        <>
          {slider('zoomScale', t('Zoom amount'), 150, 500, {
            isPart: true,
            step: 10,
            hint: t('How large emotes grow as they reach the camera.'),
          })}
          {slider('scatterPx', t('Scatter'), 0, 400, {
            step: 10,
            hint: t('How far emotes spread out from the center as they fly toward the screen.'),
          })}
        </>
      ) : (
        slider('driftPx', t('Horizontal drift'), 0, 300, {
          step: 10,
          hint: t('How far particles sway sideways as they travel.'),
        })
      )}
      {slider('spinDeg', t('Spin'), 0, 720, {
        step: 30,
        suffix: '°',
        hint: t("Max rotation over a particle's lifetime. 0 keeps emotes upright."),
      })}
    </section>
  );
}

/** Which emotes fly over the screen, and how. */
export default function EmoteWallPage() {
  // change is given just the fields that differ. platforms and modes are maps, so further down the
  // old map is spread and one part of it replaced; passing the new entry alone would leave out the
  // others. A platform missing from its map counts as on, since picturesOf stops only at false.
  const { section: wall, change } = useSection('emoteWall');
  const { source } = useStreamAppWords();
  // These write straight to the section, unlike the slider inside MotionFields, which works on the
  // motion of one direction.
  const { slider, toggle } = lookFields(wall, change);
  // A saved mode that isn't known becomes 'float' here. The control, the summary of the card and
  // the motion fields all use this result, and createEmote asks the same function, so the page
  // shows the direction in which emotes really fly.
  const mode = modeOf(wall);
  return (
    <>
      <PageHead
        standing={emoteWallStanding(wall, useConnected())}
        toggle={{ name: t('Enabled'), isOn: wall.enabled, turn: enabled => change({ enabled }) }}
      />
      <SectionCard
        title={t('Emote wall')}
        hint={t('Every emote that viewers post in chat floats across the screen.')}
      >
        <Field label={t('Platforms')} hint={t('Only emotes from enabled platforms hit the wall.')}>
          <PlatformTogglePills
            keys={platformIds({ kind: 'streaming', order: 'overlay' })}
            value={wall.platforms}
            onChange={patch => change({ platforms: { ...wall.platforms, ...patch } })}
          />
        </Field>
        {toggle(
          'emojiFromText',
          t('Unicode emoji'),
          t(
            'Emoji typed in chat float too. This is how YouTube chat joins in; TikTok fan-club stickers and sub emotes already hit the wall on their own.',
          ),
        )}
        {toggle(
          'previewSamples',
          t('Test emotes in preview'),
          t(
            'Spawns sample emotes in the preview panel here so you can tune motion. The live {source} never shows them.',
            { source },
          ),
        )}
        {toggle(
          'tiktokGifts',
          t('TikTok gift icons'),
          t('Gifts on TikTok and YouTube burst their artwork onto the wall, one per repeat.'),
        )}
        <Field
          label={t('Direction')}
          hint={t(
            'Zoom in scatters emotes across the frame and grows them toward the camera. Each direction keeps its own motion settings below.',
          )}
        >
          <SegmentedControl value={mode} options={modes()} onChange={value => change({ mode: value })} />
        </Field>
      </SectionCard>
      <CollapsibleCard id="emoteWallMotion" title={t('Motion')} summary={chosenLabel(modes(), mode)}>
        <MotionFields
          mode={mode}
          motion={motionOf(wall, mode)}
          onChange={motion => change({ modes: { ...wall.modes, [mode]: motion } })}
        />
        {slider('size', t('Emote size'), 24, 200, { step: 4 })}
        {slider('sizeJitter', t('Size variation'), 0, 100, {
          isPart: true,
          step: 5,
          hint: t('How much particle sizes vary around the base size.'),
        })}
        {slider('durationMs', t('Travel time'), 2000, 15_000, { step: 500, suffix: 'ms' })}
        {slider('staggerMs', t('Burst spacing'), 0, 500, {
          step: 20,
          suffix: 'ms',
          hint: t('Gap between particles when a gift combo or emote spam bursts. 0 spawns them all at once.'),
        })}
        {slider('opacity', t('Opacity'), 10, 100, { isPart: true, step: 5 })}
        {slider('maxParticles', t('Max on screen'), 10, 200, { step: 5, suffix: '' })}
        {slider('maxPerMessage', t('Max per message'), 1, 20, {
          suffix: '',
          hint: t(
            'Caps emote-spam messages. Gift combos are capped by Max on screen instead, so every repeat shows.',
          ),
        })}
      </CollapsibleCard>
      <SourceCard
        address="/?view=emotewall"
        hint={t('Full-screen and see-through. Reacts to real chat; only the preview shows samples.')}
      />
    </>
  );
}
