/*
 * Offers a row of fixed words that are appended to the title keywords of the block-list with one
 * click, each disabled while it is listed.
 */
import { verbatim } from '#shared/msg.ts';
import { ARRAY_MAX_LEN } from '#shared/settings/schema.ts';
import { tellIfFull } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useMusic } from '../../useMusic.ts';

/**
 * Keep these lower-case: isListed lowers only the stored entry, so "FNAF" in the list matches
 * "fnaf" here, but a capital here would never match.
 */
const WORDS = verbatim('fnaf, five nights, minecraft, undertale, bendy, skibidi, rickroll').split(', ');

/** Words in titles that many streamers block, each with one click. */
export function QuickWords() {
  const { music, patch } = useMusic();
  const listed = music.blockedTitleKeywords;
  const isListed = (word: string) => listed.some(entry => entry.toLowerCase() === word);
  // Appends to the list of the current render; when tellIfFull reports a full list, nothing is
  // patched.
  function add(word: string) {
    if (!tellIfFull(listed, ARRAY_MAX_LEN)) patch({ blockedTitleKeywords: [...listed, word] });
  }
  return (
    <div className="sd-line">
      <span className="sd-hint">{t('Quick add:')}</span>
      {WORDS.map(word => (
        <button
          key={word}
          type="button"
          translate="no"
          className="sd-chip"
          disabled={isListed(word)}
          onClick={() => add(word)}
        >
          + {word}
        </button>
      ))}
    </div>
  );
}
