/*
 * Lets the streamer edit the three block-lists for song requests: genres, artists and title
 * keywords. The lists live in the music settings, and every edit goes through patch, which gets
 * the whole new list under its own key, so there is no draft and no save button here. Artist
 * suggestions come from a live request, genre suggestions from a fixed list. QuickWords writes to
 * the same keyword list as the third field.
 */
import { ARRAY_MAX_LEN } from '#shared/settings/schema.ts';
import { CollapsibleCard, TagListInput } from '../../../../components/controls/index.ts';
import { t, tp } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useMusic } from '../../useMusic.ts';
import { GENRES } from './genres.ts';
import { LastFmKey } from './LastFmKey.tsx';
import { QuickWords } from './QuickWords.tsx';

/**
 * Gives the artists field its suggestions, at most eight asked for per search. Errors aren't
 * caught here, so a failed request rejects to the caller. The popularity closes the note even when
 * an artist has no genres: genres rock and indie with popularity 61 give "rock · indie · pop 61",
 * no genres give "pop 61".
 */
async function findArtists(q: string) {
  const { artists } = await apiRequest('GET /api/spotify/search-artist', { query: { q, limit: 8 } });
  return artists.map(({ id, name, avatar, genres, popularity }) => ({
    id,
    name,
    art: avatar ?? undefined,
    note: [...genres, t('pop {n}', { n: popularity })].join(' · '),
  }));
}

/** What no viewer can have played. */
export function BlockListCard() {
  const { music, patch } = useMusic();
  const { blockedGenres, blockedArtists, blockedTitleKeywords } = music;
  // Entries of all three lists together: 3 genres, 2 artists and no keywords read "5 entries" in
  // the summary, while 0 reads "no filters".
  const count = blockedGenres.length + blockedArtists.length + blockedTitleKeywords.length;
  // ARRAY_MAX_LEN caps each list by itself, not their sum.
  return (
    <CollapsibleCard
      title={t('Block-list')}
      summary={count === 0 ? t('no filters') : tp(count, '{count} entry', '{count} entries')}
      hint={t(
        "Reject song requests by genre, artist name, or title keyword. Capital letters don't matter, and your own requests are checked too. Genre filter uses Last.fm tags (API key required: see field below).",
      )}
    >
      <TagListInput
        label={t('Genres')}
        hint={t(
          "Substring match against Last.fm artist tags. Typing 'metal' catches every metal sub-genre at request time. Pick from the dropdown or type a custom tag and press Enter.",
        )}
        placeholder={t('Search genres… (try: metal, country, rap)')}
        suggestions={GENRES}
        picksResults
        noMatch={tag =>
          t('No matches in the built-in list. Press Enter to add “{tag}” as a custom tag.', { tag })
        }
        maxItems={ARRAY_MAX_LEN}
        value={blockedGenres}
        onChange={next => patch({ blockedGenres: next })}
      />
      <TagListInput
        label={t('Artists')}
        hint={t(
          "Live Spotify search. Pick an artist from the dropdown to block every song that credits them. A name counts as whole words: “Nas” doesn't block Jonas Brothers. Use it for what genre tags don't catch, such as covers in one creator's style. Press Enter to add the typed string as-is if no result matches.",
        )}
        placeholder={t('Search artists on Spotify…')}
        search={findArtists}
        searchFrom={2}
        picksResults
        noMatch={name => t('No artists matched. Press Enter to add “{name}” as a literal name.', { name })}
        failMessage={t("Spotify can't be searched right now. Press Enter to add the name as you typed it.")}
        maxItems={ARRAY_MAX_LEN}
        value={blockedArtists}
        onChange={next => patch({ blockedArtists: next })}
      />
      <TagListInput
        label={t('Title keywords')}
        hint={t(
          'Last-resort hammer: substring against the track title. Catches franchise/meme songs that slip past genre and artist filters.',
        )}
        placeholder={t('Type a keyword and press Enter')}
        maxItems={ARRAY_MAX_LEN}
        value={blockedTitleKeywords}
        onChange={next => patch({ blockedTitleKeywords: next })}
      />
      <QuickWords />
      <LastFmKey />
    </CollapsibleCard>
  );
}
