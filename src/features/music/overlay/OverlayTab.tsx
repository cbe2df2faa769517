/*
 * Lets the streamer edit how the song card looks on stream. The hook gives the section of the
 * chosen profile and a function that saves changes to it, and lookFields turns that pair into
 * ready controls, so most fields here need just a name, a label and a range. Values already chosen
 * decide which other controls appear: theme, album art, requester and pause each open or close
 * further fields. Nothing is kept in local state, so what is shown follows the saved settings.
 */
import { CollapsibleCard, Field, SectionCard, SegmentedControl } from '../../../components/controls/index.ts';
import { chosenLabel, lookFields } from '../../../components/look/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { MusicSource } from '../MusicSource.tsx';
import { overlayStanding } from '../standing.ts';
import { useNowPlaying } from './useNowPlaying.ts';

/** The profile whose look is being edited; nothing where there are none. */
function EditedProfile() {
  // Both values are read before the early return, because React needs the same hooks to run in the
  // same order on every render.
  const profiles = useLive('settings', ({ musicProfiles }) => musicProfiles);
  const chosen = useLive('profiles', ({ music }) => music);
  if (profiles.length === 0) return null;
  // There is no label when no profile is chosen, or when the chosen id is no longer in the list.
  // The text then names the default.
  const label = profiles.find(({ id }) => id === chosen)?.label;
  return (
    <p className="sd-hint">
      {t('Editing profile')} <b data-usage-ignore>{label ?? t('Default')}</b>
    </p>
  );
}

/**
 * The arrow is what the eye sees, and the translated name is what a screen reader says. The value
 * is what gets saved as the position.
 */
const corner = (value: string, arrow: string, name: string) => ({
  value,
  label: (
    <span role="img" aria-label={name}>
      {arrow}
    </span>
  ),
});

/**
 * A function and not a constant, so the labels are translated when the tab renders and not once
 * when the module loads. The card's summary and the theme choice both use it, which keeps their
 * labels the same.
 */
const themes = () => [
  { value: 'card', label: t('Card') },
  { value: 'capsule', label: t('Capsule') },
];

/** How the card with the playing song looks on stream. */
export default function OverlayTab() {
  // The section is filled up with defaults, so every field below has a value even in a profile
  // that was saved before the setting existed. A change is merged into that full section and saved
  // whole, so a single edit also writes the defaults that were filled in.
  const { section, change } = useNowPlaying();
  // These helpers are bound to the section and its change function: each is given the name of a
  // field, reads it and saves it under that name.
  const { slider, toggle, color, choice } = lookFields(section, change);
  // Everything but 'capsule' counts as a card, so an unknown theme still gets the card's controls,
  // such as the corner radius.
  const isCard = section.theme !== 'capsule';
  /** On a capsule it runs around the picture. */
  const hasProgress = isCard || section.showAlbumArt;
  return (
    <>
      <EditedProfile />
      <PageHead
        standing={overlayStanding(section.enabled, useLive('spotifyAuth'))}
        toggle={{
          name: t('Show the song on stream'),
          isOn: section.enabled,
          // Saves through the same change function as the look, so on and off belong to the edited
          // profile too, and another profile keeps its own.
          turn: enabled => change({ enabled }),
        }}
        hint={!section.enabled && t('It is off, so the overlay stays empty in OBS.')}
      />
      <SectionCard title={t('Position & size')}>
        <Field
          label={t('Screen position')}
          hint={t('Which corner of the browser source the pill anchors to.')}
        >
          <SegmentedControl
            oneRow
            value={section.position}
            options={[
              corner('top-left', '↖', t('Top left')),
              corner('top-right', '↗', t('Top right')),
              corner('bottom-left', '↙', t('Bottom left')),
              corner('bottom-right', '↘', t('Bottom right')),
            ]}
            onChange={position => change({ position })}
          />
        </Field>
        {slider('edgeX', t('Edge margin X'), 0, 200, { step: 2 })}
        {slider('edgeY', t('Edge margin Y'), 0, 200, { step: 2 })}
        {slider('scale', t('Overlay scale'), 50, 300, {
          isPart: true,
          step: 5,
          hint: t('Independent from the Chat Overlay scale.'),
        })}
      </SectionCard>
      <CollapsibleCard id="musicContent" title={t('Content')} summary={chosenLabel(themes(), section.theme)}>
        {choice(
          'theme',
          t('Theme'),
          themes(),
          t('Card: linear progress under text. Capsule: circular art with a progress ring.'),
        )}
        {toggle('showAlbumArt', t('Album art'))}
        {toggle('showArtist', t('Artist name'))}
        {hasProgress && toggle('showProgress', t('Progress bar'))}
        {toggle(
          'showRequester',
          t('Requester'),
          t("Pill with the requester's name. Hidden for non-requested tracks."),
        )}
        {section.showRequester &&
          choice('requesterPosition', t('Requester position'), [
            { value: 'above', label: t('Above') },
            { value: 'overlap', label: t('Overlap') },
            { value: 'titleCycle', label: t('In title') },
          ])}
        {section.showRequester &&
          section.requesterPosition === 'titleCycle' &&
          color('requesterColor', t('Requester color'))}
      </CollapsibleCard>
      <CollapsibleCard title={t('Colors')} summary={t('background, text, accent')}>
        {color('bg', t('Background'))}
        {color('fg', t('Title'))}
        {color('subFg', t('Sub-text'))}
        {hasProgress && section.showProgress && color('accentColor', t('Accent (progress)'))}
      </CollapsibleCard>
      <CollapsibleCard
        title={t('Layout fine-tuning')}
        summary={isCard ? t('radius, padding, title width') : t('padding, title width')}
      >
        {isCard && slider('cornerRadius', t('Corner radius'), 0, 60)}
        {slider('padding', t('Padding'), 4, 30)}
        {slider('size', t('Size multiplier'), 0.5, 2.5, { step: 0.05, suffix: '×' })}
        {slider('titleMaxWidthCh', t('Title max width'), 8, 60, {
          suffix: t('ch'),
          hint: t('Longer titles scroll Spotify-style with fade edges and loop.'),
        })}
      </CollapsibleCard>
      <CollapsibleCard title={t('Queue stack')} summary={t('how many cards + spacing')}>
        {slider('queueDisplayCount', t('Cards shown'), 1, 8, {
          suffix: '',
          hint: t('Current track + upcoming queue items, stacked.'),
        })}
        {slider('stackSpacing', t('Stack spacing'), 0, 40)}
      </CollapsibleCard>
      <CollapsibleCard
        title={t('Pause behavior')}
        summary={section.hideWhenPaused ? t('auto-hides when paused') : t('always visible')}
      >
        {toggle(
          'hideWhenPaused',
          t('Hide overlay when paused'),
          t('After the delay, the whole stack animates off-screen. Resuming brings it back.'),
        )}
        {section.hideWhenPaused &&
          // The store ends every number there.
          slider('hideWhenPausedDelayMs', t('Hide after'), 1000, 100_000, { step: 1000, suffix: 'ms' })}
      </CollapsibleCard>
      <MusicSource />
    </>
  );
}
