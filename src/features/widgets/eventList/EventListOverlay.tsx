/*
 * Draws the supporter list for a browser source from three inputs: rows the app has kept, messages
 * that arrive live, and the streamer's settings. `askForRows` fills the list, and `add` turns a
 * live message into a row, then either puts it on top or asks again. On each render `wantedRows`
 * filters that list, and only then is it cut to length, so hidden kinds take up no places. Nothing
 * is drawn until both the settings and a first answer are there.
 */
import '../../../overlay/page.css';
import '../../../overlay/narrow.css';
import './eventList.css';
import { memo, useState } from 'react';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { eventWords } from '#shared/eventWords.ts';
import { giverName } from '#shared/giverName.ts';
import type { Censor } from '#shared/settings/censor.ts';
import { edgeFor, hexToRgba } from '../../../components/controls/colors.ts';
import { pageWords, t } from '../../../i18n/index.ts';
import { nameForViewers } from '../../../overlay/chatCensor.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { MessageTransition } from '../../../overlay/MessageTransition.tsx';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { type EventList, type EventRow, rowOf, wantedRows, withRow } from './rows.ts';

/**
 * Twice the 15 rows that the page's slider allows, because kinds switched off are dropped only
 * after the answer arrives. If 20 of 30 fetched events are of hidden kinds, 10 are left to show.
 */
const FETCHED = 30;

interface Look extends EventList {
  censor: Censor;
}

/**
 * `memo` skips a row whose `row` and `look` are the same objects as before. `withRow` keeps the
 * existing row objects, so while the look stays the same, a new supporter doesn't redraw those
 * below.
 */
const Row = memo(({ row, look }: { row: EventRow; look: Look }) => {
  const { verb, amount } = eventWords(row, pageWords);
  // At opacity 0 neither background nor radius is set, and `data-plate` is left out. Otherwise the
  // percentage becomes a fraction: 45 gives 0.45.
  const hasPlate = look.bgOpacity > 0;
  return (
    <div
      className="event-row overlay-parts over-game"
      lang={useCjkLanguage(`${row.user} ${row.detail}`)}
      data-plate={hasPlate || undefined}
      style={
        hasPlate
          ? { background: hexToRgba(look.bgColor, look.bgOpacity / 100), borderRadius: look.borderRadius }
          : undefined
      }
    >
      <span className="event-who">
        {look.showPlatform && (
          <span
            className="event-dot"
            style={{ background: platformDescriptor(row.platform).color ?? look.accentColor }}
          />
        )}
        <bdi className="viewer-name">{nameForViewers(look.censor, giverName(row.user, t))}</bdi>
      </span>
      <span className="event-verb">{verb}</span>
      {amount && (
        <span className="event-amount amount" style={{ color: look.accentColor }}>
          {amount}
        </span>
      )}
    </div>
  );
});

const askForRows = (): Promise<readonly EventRow[]> =>
  apiRequest('GET /api/events/recent', { query: { limit: FETCHED } }).then(({ events }) => events);

/** The latest supporters in OBS, newest on top. */
export default function EventListOverlay() {
  const { value: rows, isAsking, ask, change } = useAnswer(askForRows);
  const [isLive, setLive] = useState(true);

  /** `isKept`: the app keeps it, and answers with it from now on. */
  function add(message: ShownMessage, isKept: boolean) {
    const row = rowOf(message);
    // Most of what comes in is chat, which neither draws the list again nor holds up an answer.
    if (!row) return;
    // An answer that is on its way may hold the event already, or not yet.
    if (isKept && (isAsking || !rows)) ask();
    else change(list => withRow(list, row));
  }

  // The censor settings are merged into the look so that `Row` gets everything in one object.
  // Without an `eventList` section the result is falsy, and the overlay draws nothing.
  const look = useOverlay<Look>(({ eventList, censor }) => eventList && { ...eventList, censor }, {
    onlyEvents: true,
    frames: {
      hello({ config }) {
        // Only an explicit `false` leaves Live mode. Missing settings count as live, like the
        // initial state, so test events stay hidden until the app says otherwise.
        setLive(config.settings?.productionMode !== false);
        ask();
      },
      settings: ({ settings }) => setLive(settings.productionMode !== false),
      chat: ({ message }) => add(message, true),
      ...(isPreview && { previewChat: ({ message }) => add(message, false) }),
      // The new stream may have its first supporter already.
      eventListClear: ask,
    },
  });
  if (!look || !rows) return null;

  const wanted = wantedRows(rows, look, { isLive, isPreview });
  // A missing or 0 `max` becomes 6, and a negative one becomes 1, so there is room for at least
  // one row.
  const most = Math.max(1, look.max || 6);
  // With room for 6, a seventh row is rendered at index 6 and marked as exiting, so it can animate
  // out. When the newest row has `isFresh` false, as in a rush, the list is cut at 6 at once. Rows
  // without the flag count as leaving too.
  const leaves = wanted.rows[0]?.isFresh !== false;
  const gap = 0.35 * look.fontSize;
  return (
    <div className="overlay-page">
      <div
        className="events leaves-in-place"
        data-align={look.align}
        style={{
          '--edge': edgeFor(look.textColor),
          color: look.textColor,
          fontFamily: fontStack(look.fontFamily),
          fontSize: look.fontSize,
        }}
      >
        {/* The one that has been pushed out is still there, to leave. */}
        {wanted.rows.slice(0, leaves ? most + 1 : most).map((row, index) => (
          <MessageTransition
            key={row.id}
            enabled={Boolean(row.isFresh)}
            exiting={index === most}
            exitShrink={false}
            gap={gap}
          >
            <Row row={row} look={look} />
          </MessageTransition>
        ))}
      </div>
      <SampleTag show={wanted.hasSamples} />
    </div>
  );
}
