/*
 * Looks up a song as a viewer would type it and shows what would become of the request. One answer
 * carries the results, the chosen track and the block lists. Verdict tells the outcome from the
 * choice, and each Row checks its own track against the lists, so a result that was not chosen
 * shows its reasons too.
 */
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import type { InspectedTrack } from '#shared/contract/music.ts';
import { blockedArtist, blockedGenre, blockedKeyword } from '#shared/music/blocks.ts';
import { Form, Notice, SectionCard } from '../../../components/controls/index.ts';
import { comma, t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { spotifyError } from './Advice.tsx';
import { KindPill } from './kinds.tsx';
import { Cover, ExplicitMark } from './MatchCard.tsx';

/**
 * Taken from the contract of the route, so a change to the answer shows up here when compiling.
 */
type Found = Answer<'GET /api/music/debug-inspect'>;

/** By the lists as they were when the song was looked up. */
function blocksOf({ genres, artistList, name }: InspectedTrack, lists: Found) {
  // Each check gives the entry that matched, or something falsy that the filter drops. A track has
  // at most one reason of each kind, so three at the most, even if several genres match.
  const genre = blockedGenre(lists.blockedGenres, genres);
  const artist = blockedArtist(lists.blockedArtists, artistList);
  const keyword = blockedKeyword(lists.blockedTitleKeywords, name);
  return [
    genre && `${t('genre')} "${genre}"`,
    artist && `${t('artist')} "${artist}"`,
    keyword && `${t('keyword')} "${keyword}"`,
  ].filter(Boolean);
}

function Row({ track, lists }: { track: InspectedTrack; lists: Found }) {
  // An empty list turns data-blocked into undefined, which leaves the attribute out. With false,
  // React would write data-blocked="false", and a style that asks only for the attribute would
  // still apply.
  const blocks = blocksOf(track, lists);
  // Missing tags mean that an artist couldn't be looked up, while an empty list is an answer and
  // counts as read. One unread artist is enough, but the text appears only if the track has no
  // genres at all.
  const isUnread = track.genresByArtist.some(({ tags }) => !tags);
  return (
    <li className="sd-well music-found" data-blocked={blocks.length > 0 || undefined}>
      <Cover src={track.albumArt} size={44} />
      <div translate="no">
        <p>
          <span className="sd-hint">#{track.rank}</span> <b>{track.name}</b>
          {track.explicit && <ExplicitMark />}
        </p>
        <p className="sd-hint">{track.artists}</p>
        {track.genres.length > 0 ? (
          <ul className="music-tags">
            {track.genres.map(tag => {
              // Asked for one tag at a time, to mark just those that match; blocksOf asks for the
              // whole list and learns only of one.
              const genre = blockedGenre(lists.blockedGenres, [tag]);
              const title = genre ? `${t('Matches blocked genre')} "${genre}"` : undefined;
              return (
                <li key={tag} data-blocked={genre ? true : undefined} title={title}>
                  {tag}
                </li>
              );
            })}
          </ul>
        ) : (
          <p className="sd-hint" translate="yes">
            {isUnread ? t("Last.fm couldn't be asked for tags") : t('No Last.fm tags')}
          </p>
        )}
        {blocks.length > 0 && (
          <p className="music-why">
            {t('⨯ Would be blocked by: {reasons}', { reasons: blocks.join(comma()) })}
          </p>
        )}
      </div>
    </li>
  );
}

/**
 * Takes the whole answer as its props. A chosen track may still be refused by a rule, and then
 * refusedAs names the kind.
 */
function Verdict({ picked, refusedAs, results }: Found) {
  if (picked) {
    return (
      <Notice tone={refusedAs ? 'attention' : 'success'}>
        {refusedAs ? t('Pipeline would refuse:') : t('Pipeline would queue:')}{' '}
        <b translate="no">
          {picked.name}: {picked.artist}
        </b>{' '}
        {refusedAs && <KindPill kind={refusedAs} />}
      </Notice>
    );
  }
  // Without a chosen track, results mean that none was close enough to the typed text; no results
  // mean that Spotify found nothing.
  return results.length > 0 ? (
    <Notice tone="attention">
      <b>{t('Pipeline would refund.')}</b>{' '}
      {t('The top result was too different from what was typed, so it was skipped.')}
    </Notice>
  ) : (
    <p className="sd-hint">
      {t('Spotify returned no results for that query. Try a different spelling, or add the artist.')}
    </p>
  );
}

/** What Spotify finds for a text, and which entry of the block lists would stop it. */
export function InspectorCard() {
  const [typed, setTyped] = useState('');
  // Spaces alone count as nothing typed, which disables the button and stops the form.
  const q = typed.trim();
  // The request goes out when the form is sent, not with each letter.
  const { value, error, isAsking, ask } = useAnswer(() =>
    apiRequest('GET /api/music/debug-inspect', { query: { q } }),
  );
  // The form checks the same two conditions as its button, so a second request can't start while
  // one is under way. An error hides the results of an earlier search, which would otherwise seem
  // to belong to the new text.
  return (
    <SectionCard
      title={t('Song inspector')}
      hintInline={t(
        "Type a song the way a viewer would. Shows the top 10 Spotify results and each artist's genres, so you can see what to add to your block list (genres, artists or words in titles).",
      )}
    >
      <Form className="sd-tag-form" onSubmit={() => q && !isAsking && ask()}>
        <input
          className="ui-input"
          aria-label={t('Song')}
          placeholder={t('e.g. {song}', { song: 'Northern Shore The Lanterns' })}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <button
          type="submit"
          className="ui-btn-secondary"
          disabled={!q || isAsking}
          aria-busy={isAsking || undefined}
        >
          {isAsking ? t('Searching…') : t('Inspect')}
        </button>
      </Form>
      {error && <Notice tone="attention">{spotifyError(error.message)}</Notice>}
      {value && !error && (
        <>
          {!value.lastFmConfigured && (
            <Notice tone="warning">
              {t(
                'No Last.fm API key configured: genre tags will be empty for every result. Add a key in {where} to see Last.fm tags here.',
                { where: [t('Music'), t('Requests'), t('Block-list')].join(' → ') },
              )}
            </Notice>
          )}
          <Verdict {...value} />
          <ul className="sd-list music-results">
            {value.results.map(track => (
              <Row key={track.rank} track={track} lists={value} />
            ))}
          </ul>
        </>
      )}
    </SectionCard>
  );
}
