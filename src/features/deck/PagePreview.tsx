/*
 * Draws one page of a deck model from key pictures, with a strip for each dial. The model settles
 * the layout, and the page number picks the cells in it. Each cell and dial gets a `context`,
 * which goes out with the request to `useKeyPictures` and then finds its picture in the result.
 */
import { useState } from 'react';
import { DECK_MODELS, type DeckCatalog, type DeckModel } from '#shared/contract/deck.ts';
import { SectionCard, SelectMenu } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useKeyPictures } from './useKeyPictures.ts';

/** By Stream Deck's own number for the model. */
const MODEL_OF_TYPE: Readonly<Partial<Record<number, DeckModel>>> = {
  0: 'standard',
  1: 'mini',
  2: 'xl',
  3: 'standard',
  7: 'plus',
  9: 'neo',
};
const NAMES = { xl: 'XL', mini: 'Mini', neo: 'Neo', plus: 'Stream Deck +' };
/**
 * 'standard' has no entry in `NAMES` and is the one label that gets translated. A model added to
 * the type needs a name there, or this no longer compiles.
 */
const nameOf = (model: DeckModel) =>
  model === 'standard' ? t('15 keys') : <span translate="no">{NAMES[model]}</span>;

/** The larger a deck, the smaller its keys. */
const keySize = (cols: number) => (cols >= 8 ? 64 : cols >= 5 ? 72 : 76);

interface PagePreviewProps {
  layouts: DeckCatalog['layouts'];
  /** Of the deck that is plugged in; undefined without one. */
  deviceType: number | undefined;
  theme: string;
}

/** The keys that Sendaro puts on a deck, as they stand right now. */
export function PagePreview({ layouts, deviceType, theme }: PagePreviewProps) {
  // Null until the streamer picks a model; from then on the pick counts before the deck that is
  // plugged in.
  const [picked, setPicked] = useState<DeckModel | null>(null);
  const [page, setPage] = useState(0);
  // Without a deck, -1 finds nothing in the table and 'xl' is shown; a number that isn't listed,
  // such as 5, ends there too.
  const model = picked ?? MODEL_OF_TYPE[deviceType ?? -1] ?? 'xl';
  const { name, cols, pages, dials = [] } = layouts[model];
  // `page` may be too high for a layout with fewer pages: 2 with two pages gives min(2, 1) = 1,
  // the last one. A layout needs at least one page, or this would be -1.
  const shown = Math.min(page, pages.length - 1);
  // Empty cells are counted as well, so a context such as "xl-0-3" names the place in the grid
  // whatever lies before it.
  const cells = pages[shown]!.map((cell, index) => ({ context: `${model}-${shown}-${index}`, cell }));
  const strips = dials.map(id => ({ context: `${model}-dial-${id}`, id }));
  const pictures = useKeyPictures({
    theme,
    keys: cells.flatMap(({ context, cell }) => {
      // No picture is asked for an empty cell, but the grid is drawn from `cells`, so its place
      // stays free and later keys don't move up.
      if (!cell) return [];
      // What a cell holds besides `key` becomes the settings: { key: 'scene', slot: 1 } is sent as
      // id 'scene' with { slot: 1 }.
      const { key: id, ...settings } = cell;
      return { context, id, settings };
    }),
    dials: strips,
  });

  return (
    <SectionCard
      title={t('Your Sendaro page')}
      hintInline={t(
        'The page Sendaro puts on your Stream Deck, with what each key shows right now. Key 1 for scenes is your first OBS scene, key 2 your second, and so on.',
      )}
    >
      <div className="sd-line deck-pick">
        <SelectMenu
          ariaLabel={t('Stream Deck model')}
          value={model}
          options={DECK_MODELS.map(value => ({ value, label: nameOf(value) }))}
          onChange={next => {
            setPicked(next);
            // A page number means nothing in another model's layout, so the new one opens at its
            // first page.
            setPage(0);
          }}
        />
        {pages.length > 1 && (
          <SelectMenu
            ariaLabel={t('Page')}
            value={shown}
            options={pages.map((_, value) => ({ value, label: t('Page {n}', { n: value + 1 }) }))}
            onChange={setPage}
          />
        )}
      </div>
      <div
        className="deck-frame"
        role="img"
        translate="no"
        aria-label={name}
        style={{ '--cols': cols, '--key': `${keySize(cols)}px` }}
      >
        {cells.map(({ context }) => (
          <span key={context} className="deck-key">
            {pictures.images[context] && <img src={pictures.images[context]} alt="" />}
          </span>
        ))}
        {strips.map(({ context }) => (
          <span key={context} className="deck-key deck-strip">
            {pictures.strips[context] && <img src={pictures.strips[context]} alt="" />}
          </span>
        ))}
      </div>
    </SectionCard>
  );
}
