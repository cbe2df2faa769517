/*
 * Offers the looks for the deck's keys as cards, each with sample pictures drawn in that look. The
 * themes come from the catalog, and each card's `Samples` asks `useKeyPictures` for the same keys
 * under its own theme. The choice isn't kept here: the parent passes `value` and learns of a new
 * pick through `onChange`.
 */
import type { DeckCatalog } from '#shared/contract/deck.ts';
import { msg } from '#shared/msg.ts';
import { ChoiceCards, SectionCard } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useKeyPictures } from './useKeyPictures.ts';

/**
 * By theme id. A theme from the catalog that is missing here still gets its card, just without one
 * of these notes.
 */
const NOTES: Readonly<Record<string, string>> = {
  prism: msg("Glass keys that light up in colour when something's on."),
  neon: msg('Bright arcade lights on black.'),
  tally: msg('Bold labels like a TV control room.'),
};
const SAMPLES = [
  { id: 'golive' },
  { id: 'scene', settings: { slot: 1 } },
  { id: 'ttstoggle' },
  { id: 'ttsskip' },
];
const EVERY_MS = 4000;

/** A few keys in one look. */
function Samples({ theme }: { theme: string }) {
  // `context` is the name under which a picture is found in `images`; the theme in it keeps
  // "neon-0" apart from "prism-0".
  const keys = SAMPLES.map((key, index) => ({ ...key, context: `${theme}-${index}` }));
  const { images } = useKeyPictures({ theme, sample: true, keys }, EVERY_MS);
  // A key whose picture isn't there yet keeps its empty frame.
  return (
    <span className="deck-samples" aria-hidden="true">
      {keys.map(({ context }) => (
        <span key={context} className="deck-key">
          {images[context] && <img src={images[context]} alt="" />}
        </span>
      ))}
    </span>
  );
}

interface KeyStylesProps {
  themes: DeckCatalog['themes'];
  value: string;
  onChange: (theme: string) => void;
}

export const KeyStyles = ({ themes, value, onChange }: KeyStylesProps) => (
  <SectionCard
    title={t('Key style')}
    hintInline={t('How your Sendaro keys look. Your Stream Deck changes as soon as you pick one.')}
    className="deck-styles"
  >
    <ChoiceCards
      label={t('Key style')}
      value={value}
      onChange={onChange}
      choices={themes.map(({ id, name }) => ({
        value: id,
        title: <span translate="no">{name}</span>,
        note: t(NOTES[id] ?? ''),
        picture: <Samples theme={id} />,
      }))}
    />
  </SectionCard>
);
