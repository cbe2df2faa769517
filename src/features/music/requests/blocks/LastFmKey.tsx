import { useState } from 'react';
import { plainError } from '#shared/plainError/index.ts';
import { Field, Notice, SecretInput, type Told, ToldLine } from '../../../../components/controls/index.ts';
import { ExternalLink, fillSlot } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useMusic } from '../../useMusic.ts';

const SIGN_UP = 'https://www.last.fm/api/account/create';
const link = (
  <ExternalLink href={SIGN_UP}>
    <span translate="no">last.fm</span>
  </ExternalLink>
);

/** Without it nobody knows the genres of an artist. */
export function LastFmKey() {
  const { music, patch } = useMusic();
  const [isBusy, setBusy] = useState(false);
  const [told, setTold] = useState<Told | null>(null);
  const saved = music.lastFmApiKey;

  async function test() {
    setBusy(true);
    // One that was typed a moment ago stands here as it is, a stored one as its mask, which the app knows.
    const answer = await apiRequest('GET /api/lastfm/test', { query: { key: saved } }).catch(
      (error: Error) => ({
        ok: false,
        reason: error.message,
        sampleTags: [],
      }),
    );
    const tags = answer.sampleTags?.join(', ') || t('(none)');
    const reason = plainError(answer.reason, { platform: 'Last.fm' }) ?? answer.reason;
    setTold({
      ok: answer.ok,
      text: answer.ok
        ? t('✓ Working: sample tags for {artist}: {tags}', { artist: 'Radiohead', tags })
        : t('✗ Failed: {reason}', { reason: reason || t('unknown') }),
    });
    setBusy(false);
  }

  return (
    <>
      {!saved && (
        <Notice tone="info">
          {fillSlot(
            t(
              'No Last.fm API key set. Genre filtering needs a free Last.fm key. Sign up at {x} (instant, no review) and paste the API key below. Until then this filter is inert (artist and title-keyword filters work without it).',
            ),
            link,
          )}
        </Notice>
      )}
      <Field
        label={t('Last.fm API key')}
        hint={t('Powers the Genres block-list. Read-only key, only fetches public artist tags.')}
      >
        <SecretInput
          saved={saved}
          placeholder={t('paste your 32-char Last.fm API key')}
          onSave={lastFmApiKey => {
            setTold(null);
            patch({ lastFmApiKey });
          }}
        />
      </Field>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={isBusy}
          aria-busy={isBusy || undefined}
          onClick={test}
        >
          {isBusy ? t('Testing…') : t('Test')}
        </button>
        <ToldLine told={told} />
      </div>
    </>
  );
}
