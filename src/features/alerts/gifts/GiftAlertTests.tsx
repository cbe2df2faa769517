/*
 * Buttons that send made-up events, and a note on what came of them. A press first waits for
 * saved() to agree, then posts the event with a fresh time. For a gift, the answer about the
 * TikTok catalog is kept and takes the place of the hint below the buttons. A sub passes no gift
 * name, so an earlier gift's result stays in view.
 */
import { Check, X } from 'lucide-react';
import { useState } from 'react';
import { msg, verbatim } from '#shared/msg.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { Notice } from '../../../components/controls/index.ts';
import { LockTip, TryBar, TryMenu } from '../../../components/testMode/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';

/**
 * The same for each test, so that pressing one gift again looks like the same viewer repeating it
 * and its card can count up.
 */
const USER = verbatim('TestUser');

/** Their names in TikTok's catalog, which has their pictures. */
const GIFTS = [
  ['🌹', 'Rose'],
  ['🫰', 'Finger Heart'],
  ['🌌', 'Galaxy'],
  ['✨', 'Universe'],
  ['🎆', 'TikTok Universe'],
] as const;

/**
 * The label is also the React key of its button, so no two may be the same.
 */
const SUBS: readonly [label: string, event: PlatformEvent][] = [
  [msg('⭐ Twitch sub'), { kind: 'event', type: 'sub', platform: 'twitch', user: USER, value: 'T1' }],
  [msg('🎟️ Gift sub'), { kind: 'event', type: 'gift_sub', platform: 'twitch', user: USER, value: '5x' }],
];

/**
 * An id of 0 counts as none where cards are matched by giftId || giftName, so as sent here Rose
 * and Galaxy are told apart by name. With a repeatCount of 1, each press adds one to the card.
 */
const giftEvent = (giftName: string): PlatformEvent => ({
  kind: 'event',
  type: 'gift',
  platform: 'tiktok',
  user: USER,
  avatarUrl: '',
  giftName,
  giftId: 0,
  repeatCount: 1,
  value: `1x ${giftName}`,
});

/**
 * What the server said of the last gift sent. The count is of gifts in the loaded catalog, not of
 * presses or cards.
 */
interface Result {
  giftName: string;
  enriched: boolean;
  connected: boolean;
  count: number;
}

/** Whether the gift got its real picture, and what to do when it didn't. */
function GiftResult({ result }: { result: Result }) {
  // A found picture settles it. Otherwise an empty catalog is explained by the connection: not
  // connected, or connected but not loaded. With gifts loaded, say 350, the note says that this
  // one isn't among them, even if the connection is gone by now.
  const { giftName: gift, enriched, connected } = result;
  // For display only; the comparisons with 0 below need the number in result.
  const count = formatNumber(result.count);
  if (enriched)
    return (
      <Notice tone="success" icon={<Check size={14} aria-hidden="true" />}>
        {t('Resolved {gift} from the TikTok catalog ({count} gifts loaded).', { gift, count })}
      </Notice>
    );
  return (
    <Notice tone="attention" icon={<X size={14} aria-hidden="true" />}>
      {!connected && result.count === 0
        ? t(
            'TikTok not connected: the card shows the 🎁 emoji until you connect a live so the gift catalog can load.',
          )
        : result.count === 0
          ? t("TikTok's list of gifts couldn't be loaded. Sendaro tries again by itself.")
          : t(
              '"{gift}" isn\'t in this room\'s catalog ({count} gifts loaded). Try a different gift name or id, or send a real one on the live to see the actual artwork.',
              { gift, count },
            )}
    </Notice>
  );
}

export function GiftAlertTests() {
  const { saved } = useAppWindow();
  const [result, setResult] = useState<Result | null>(null);

  async function send(event: PlatformEvent, giftName?: string) {
    // Nothing is sent unless this comes back true.
    if (!(await saved())) return;
    // The time is set here rather than in the events, because those in SUBS are built once and
    // sent again at each press.
    const sent = await apiPostWithToast('POST /api/chat/inject', {
      query: { asTest: '1' },
      body: { message: { ...event, timestamp: Date.now() } },
      failMessage: t('The test was not sent'),
    });
    // After a failed request the earlier result stays, and failMessage has the words for the
    // failure.
    if (!sent || !giftName) return;
    const { enriched, tiktokCatalog: catalog } = sent;
    // An answer without a catalog is read as not connected with 0 gifts, which leads to the advice
    // to connect, unless the picture was found anyway.
    setResult({ giftName, enriched, connected: catalog?.connected === true, count: catalog?.count ?? 0 });
  }

  return (
    <TryBar>
      <TryMenu>
        <div>
          {GIFTS.map(([sign, name]) => (
            <button
              key={name}
              type="button"
              translate="no"
              className="ui-btn-secondary"
              onClick={() => send(giftEvent(name), name)}
            >
              {sign} {name.replace('TikTok', 'TT')}
            </button>
          ))}
          {SUBS.map(([label, event]) => (
            <button key={label} type="button" className="ui-btn-secondary" onClick={() => send(event)}>
              {t(label)}
            </button>
          ))}
        </div>
        {result ? (
          <GiftResult result={result} />
        ) : (
          <p className="sd-hint">
            {t(
              'Press the same gift a few times quickly: one card counts up (x2, x3) instead of new cards piling up.',
            )}
          </p>
        )}
      </TryMenu>
      <LockTip />
    </TryBar>
  );
}
