/*
 * Lists the keys that can still be put on the deck, grouped as the catalog groups them. Each
 * catalog key is turned into one or more key texts, those already on the deck are taken out, and
 * the rest become buttons that hand their text to `add`. The deck itself uses the same expansion
 * to ask for pictures while editing, so both must produce identical texts or a button finds no
 * picture under its key.
 */
import { Plus } from 'lucide-react';
import type { Ref } from 'react';
import type { DeckCatalog } from '#shared/contract/deck.ts';
import { t } from '../../../i18n/index.ts';
import { DeckKeyImage } from './DeckKeyButton.tsx';
import { deckKeyId } from './keyIds.ts';
import { type DeckList, keyWords } from './useDeckCatalog.ts';

type CatalogKey = DeckCatalog['keys'][number];

/** Some keys are one for each scene, platform or action. */
function offersOf({ id }: CatalogKey, { scenes, vscenes, platforms, actions }: DeckCatalog): string[] {
  // A key with variants becomes one text for each of them: scenes "Game" and "Outro" give
  // "scene?scene=Game" and "scene?scene=Outro". An empty list of variants gives no offers at all,
  // not the bare id.
  switch (id) {
    case 'source':
      return [];
    case 'scene':
      return scenes.map(scene => deckKeyId(id, { scene }));
    case 'vscene':
      return vscenes.map(scene => deckKeyId(id, { scene }));
    case 'platform':
      return platforms.filter(({ added }) => added).map(one => deckKeyId(id, { platform: one.id }));
    case 'action':
      return actions.map(action => deckKeyId(id, { action: action.id }));
    default:
      return [id];
  }
}

/**
 * A group without offers stays in the result with an empty `keys`, because the panel may have a
 * hint to show for it.
 */
export const offeredKeys = (catalog: DeckCatalog) =>
  catalog.groups.map(({ id, name }) => ({
    id,
    name,
    keys: catalog.keys.filter(({ group }) => group === id).flatMap(key => offersOf(key, catalog)),
  }));

interface AddPanelProps {
  ref: Ref<HTMLElement>;
  list: DeckList;
  images: Readonly<Record<string, string>>;
}

/**
 * An empty text means that there is no hint, and the panel then leaves an empty group out.
 */
function emptyText(group: string) {
  if (group === 'actions') return t('Make one under Actions, then add it here');
  return group === 'platforms' ? t('Add a platform to stream to, then add it here') : '';
}

/** All that isn't on the deck yet. */
export function AddPanel({ ref, list, images }: AddPanelProps) {
  const { catalog, shown, isOwn, add, startOver } = list;
  return (
    <section ref={ref} className="home-add" aria-label={t('Add a button')}>
      <header className="sd-line">
        <h3>{t('Add a button')}</h3>
        {isOwn && (
          <button type="button" className="sd-link" onClick={startOver}>
            {t('Start over')}
          </button>
        )}
      </header>
      {!catalog && <p className="sd-hint">{t('Loading')}</p>}
      {catalog &&
        offeredKeys(catalog).map(({ id, name, keys }) => {
          // Whole texts are compared, so having one scene on the deck hides the offer of that
          // scene only.
          const left = keys.filter(key => !shown.includes(key));
          // The test for no offers comes first, since `left` is empty then too and would wrongly
          // say that all are on the deck.
          const note = keys.length === 0 ? emptyText(id) : left.length === 0 ? t('All on your deck') : '';
          if (keys.length === 0 && !note) return null;
          return (
            <div key={id}>
              <h4 className="ui-label">{name}</h4>
              {note && <p className="sd-hint">{note}</p>}
              <div className="home-offers">
                {left.map(key => {
                  const words = keyWords(key, catalog);
                  return (
                    <button
                      key={key}
                      type="button"
                      title={t('Add {name} to your deck', { name: words.name })}
                      aria-label={t('Add {name} to your deck', { name: words.name })}
                      onClick={() => add(key)}
                    >
                      <DeckKeyImage image={images[key]} />
                      <Plus className="home-plus" size={12} strokeWidth={3} aria-hidden="true" />
                    </button>
                  );
                })}
              </div>
              {id === 'obs' && catalog.scenes.length === 0 && (
                <p className="sd-hint">{t('Open OBS to add its scenes')}</p>
              )}
            </div>
          );
        })}
    </section>
  );
}
