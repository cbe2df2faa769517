/*
 * Offers the song request links for Stream Deck keys, translating each label as it is drawn, since
 * links.ts holds them untranslated.
 */
import { StreamDeckCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { SONG_REQUEST_LINKS } from '../links.ts';

/** Switches song requests from a key. */
export default function DeckTab() {
  return (
    <StreamDeckCard addresses={SONG_REQUEST_LINKS.map(([label, path]) => [t(label), path])}>
      <p className="sd-hint">
        {t('Each returns JSON with "enabled" and "requestSource", for the title or icon of the key.')}
      </p>
    </StreamDeckCard>
  );
}
