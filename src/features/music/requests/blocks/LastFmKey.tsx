/*
 * Takes the Last.fm API key and shows whether it works. The key is kept in the music settings;
 * saving it through SecretInput patches them, the new value makes the effect run the test request,
 * and told turns its answer or error into one line. The Test button repeats the same request by
 * hand.
 */
import { useEffect, useState } from 'react';
import { plainError } from '#shared/plainError/index.ts';
import { Field, Notice, SecretInput, type Told, ToldLine } from '../../../../components/controls/index.ts';
import { ExternalLink, fillSlot } from '../../../../components/widgets/index.ts';
import { comma, t } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useAnswer } from '../../../../services/useAnswer.ts';
import { useMusic } from '../../useMusic.ts';

const SIGN_UP = 'https://www.last.fm/api/account/create';
/**
 * Fills the {x} slot of the notice, so translators can place the link anywhere in the sentence.
 */
const link = (
  <ExternalLink href={SIGN_UP}>
    <span translate="no">last.fm</span>
  </ExternalLink>
);

/** Without it nobody knows the genres of an artist. */
export function LastFmKey() {
  const { music, patch } = useMusic();
  const saved = music.lastFmApiKey;
  // Follows the raw text through input events that bubble up from SecretInput to the div around
  // it. Spaces alone count as nothing typed. It only serves to enable the Test button.
  const [isTyped, setTyped] = useState(false);
  // One that was typed a moment ago stands here as it is, a stored one as its mask, which the app knows.
  const { value, error, isAsking, ask, set } = useAnswer(() =>
    apiRequest('GET /api/lastfm/test', { query: { key: saved } }),
  );
  // Runs on mount and after each change of the saved key. Removing the key clears the last answer,
  // or the result of a key that is gone would stay on screen.
  useEffect(() => {
    if (saved) void ask();
    else set(null);
  }, [saved, ask, set]);

  // Null until there is an answer or an error, so no line is shown before the first test.
  function told(): Told | null {
    if (!value && !error) return null;
    // An error outranks a value that is still held. An empty tag list joins to an empty string and
    // so reads "(none)".
    if (value?.ok && !error) {
      const tags = value.sampleTags?.join(comma()) || t('(none)');
      const artist = 'Radiohead';
      return { ok: true, text: t('✓ Working: sample tags for {artist}: {tags}', { artist, tags }) };
    }
    const why = error?.message ?? value?.reason;
    // Falls back to the raw message when plainError returns null or undefined, and to "unknown"
    // when that is missing or empty too.
    const reason = plainError(why, { platform: 'Last.fm' }) ?? why;
    return { ok: false, text: t('✗ Failed: {reason}', { reason: reason || t('unknown') }) };
  }

  return (
    <>
      {!saved && (
        <Notice tone="info">
          {fillSlot(
            t(
              'No Last.fm API key set. Genre filtering needs one, and it works only while its owner pays for Last.fm Pro. Make one at {x} and paste it below. Until then this filter is inert (artist and title-keyword filters work without it).',
            ),
            link,
          )}
        </Notice>
      )}
      <Field
        label={t('Last.fm API key')}
        hint={t('Powers the Genres block-list. Works only while its owner pays for Last.fm Pro.')}
      >
        <div onInput={({ target }) => setTyped((target as HTMLInputElement).value.trim() !== '')}>
          <SecretInput
            saved={saved}
            placeholder={t('paste your 32-char Last.fm API key')}
            onSave={lastFmApiKey => patch({ lastFmApiKey })}
          />
        </div>
      </Field>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={isAsking || !(saved || isTyped)}
          aria-busy={isAsking || undefined}
          onClick={() => void ask()}
        >
          {isAsking ? t('Testing…') : t('Test')}
        </button>
        <ToldLine told={isAsking ? null : told()} />
      </div>
    </>
  );
}
