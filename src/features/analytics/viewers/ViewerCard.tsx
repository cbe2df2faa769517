/*
 * Shows one viewer: totals, the streamer's note, and a chat history that grows page by page. The
 * first page comes through `useAsked`, later ones are collected in `later`, and `rows` joins the
 * two for drawing. Both parts are tied to the guest streams switch, so lines asked for under one
 * setting don't mix with those of the other.
 */
import { X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { MetricsEventRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { MutedText, SwitchRow } from '../../../components/controls/index.ts';
import { useLastShown } from '../../../components/motion/index.ts';
import { formatDate, formatNumber, t } from '../../../i18n/index.ts';
import { seenAgo } from '../../../i18n/times.ts';
import { WEEK } from '../formats.ts';
import { giftText } from '../giftText.ts';
import { identifierOf, type Viewer } from '../open.ts';
import { Loaded } from '../parts/Loaded.tsx';
import { PlatformMark } from '../parts/PlatformMark.tsx';
import { StatTile, StatTiles } from '../parts/StatTile.tsx';
import { useAsked } from '../useAsked.ts';
import { Lines, MoreLines } from './HistoryLines.tsx';
import { askHistory } from './history.ts';
import type { Notes } from './notes.ts';
import { ViewerNote } from './ViewerNote.tsx';

/** With how long ago that was, as long as that isn't a date itself. */
function seenText(at: number) {
  // A time of 0 counts as not known; formatted, it would read as a date around the start of 1970.
  if (!at) return '–';
  const date = formatDate(at, { dateStyle: 'medium' });
  // Seen three days ago, somebody gets the date and the time that has passed; from `WEEK` on, the
  // date alone.
  return Date.now() - at < WEEK ? `${date} · ${seenAgo(at)}` : date;
}

/**
 * Own and gifted subs go in as one number: 1 and 4 make 5. When the text comes back empty,
 * `Totals` leaves out its line.
 */
const givenBy = (of: ViewerStats) =>
  giftText({
    platform: of.platform,
    coins: of.coinsTotal,
    bits: of.bitsTotal,
    subs: of.subs + of.giftSubsTotal,
    tips: of.tipsTotal,
    superchats: of.superchatsTotal,
  });

/**
 * Chats, joins and follows are shown even at 0, while gifts, coins and likes need at least 1.
 */
const Totals = ({ of }: { of: ViewerStats }) => (
  <>
    <p className="sd-hint">
      {t('First seen')} {seenText(of.firstSeen)}
      <br />
      {t('Last seen')} {seenText(of.lastSeen)}
      {givenBy(of) && (
        <>
          <br />
          {t('Gave you {gifts}', { gifts: givenBy(of) })}
        </>
      )}
    </p>
    <StatTiles>
      <StatTile label={t('Chats')} value={of.chats} />
      {/* Only TikTok has them: "Gifts 0" would deny what was given elsewhere. */}
      {of.gifts > 0 && <StatTile label={t('Gifts')} value={of.gifts} />}
      {of.coinsTotal > 0 && <StatTile label={t('Coins')} value={of.coinsTotal} />}
      {of.likes > 0 && <StatTile label={t('Likes')} value={of.likes} />}
      <StatTile label={t('Joins')} value={of.joins} />
      <StatTile label={t('Follows')} value={of.follows} />
    </StatTiles>
  </>
);

interface ViewerCardProps {
  viewer: Viewer;
  notes: Notes;
  onClose: () => void;
}

/** Who somebody is: what they did, what they wrote, and what the streamer noted. Draw it with a key. */
export function ViewerCard({ viewer, notes, onClose }: ViewerCardProps) {
  const card = useRef<HTMLElement>(null);
  // Names all over the analytics open it: it may stand below what the page begins with.
  useEffect(() => void card.current?.scrollIntoView({ block: 'nearest' }), []);
  const [withGuests, setWithGuests] = useState(false);
  // `Date.now` is passed, not called, so React runs it once for the first render and the time then
  // stays. With a new end on each render, the pages could be cut from different sets of messages.
  const [to] = useState(Date.now);
  const question = { viewer, withGuests, to };
  // The key names only the switch, since the viewer and `to` are fixed for the life of the card.
  // This is why the card needs a key of its own for each viewer: without one, another viewer would
  // be shown the answer about the one before.
  const history = useAsked(String(withGuests), () => askHistory(question));
  /** The pages after the first one, of the question that they answer. */
  const [later, setLater] = useState({ withGuests, rows: [] as readonly MetricsEventRow[] });
  // Later pages of the other setting are skipped here, not deleted. With 50 lines on the first
  // page and 50 more loaded, flipping the switch leaves just the new first page; flipping it back
  // brings the extra 50 in again, unless a page loaded in between has replaced them.
  const rows = [...(history.value?.messages ?? []), ...(later.withGuests === withGuests ? later.rows : [])];
  // The totals are the same, with guest streams or without.
  const totals = useLastShown(history.value !== null, history.value?.aggregate);

  // The name falls back from the totals to the viewer passed in, then to the identifier.
  // `MoreLines` has the switch as its key, so an error or a running request of one setting doesn't
  // show under the other. A page that arrives after the switch was flipped is stored with the
  // setting it was asked for.
  return (
    <section ref={card} className="ui-card sd-stack viewer-card">
      <header data-usage-ignore>
        <PlatformMark platform={viewer.platform} size={20} />
        <h2 translate="no" dir="auto">
          {totals?.user || viewer.user || identifierOf(viewer)}
        </h2>
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onClose}>
          <X size={14} aria-hidden="true" />
          {t('Close')}
        </button>
      </header>
      {totals && <Totals of={totals} />}
      <ViewerNote viewer={viewer} notes={notes} />
      <h3 className="ui-label">
        {t('Chat history')}{' '}
        {history.value && (
          <span className="sd-hint">
            {history.value.total > 0
              ? t('{shown} of {total}', {
                  shown: formatNumber(rows.length),
                  total: formatNumber(history.value.total),
                })
              : t('no messages on file')}
          </span>
        )}
      </h3>
      <SwitchRow label={t('Include guest streams')} checked={withGuests} onChange={setWithGuests} />
      <Loaded of={history}>
        {({ total }) =>
          total > 0 ? (
            <div className="stats-rows viewer-history">
              <Lines rows={rows} />
              <MoreLines
                key={String(withGuests)}
                question={question}
                total={total}
                shown={rows.length}
                onLines={more =>
                  setLater(now => ({
                    withGuests,
                    rows: now.withGuests === withGuests ? [...now.rows, ...more] : more,
                  }))
                }
              />
            </div>
          ) : (
            <MutedText center>
              {withGuests
                ? t('No chat messages yet.')
                : t(
                    'No chat messages yet. Switch on Include guest streams to see chats from streams you joined.',
                  )}
            </MutedText>
          )
        }
      </Loaded>
    </section>
  );
}
