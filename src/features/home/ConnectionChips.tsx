/*
 * Shows how each platform's chat is doing on the home page, and what needs the streamer's hand.
 * ConnectionChips draws one chip for each platform that is set up: a live number if there is one,
 * else a few words on its state, or an alert with a button. NeedsYouCard gathers the sign-in
 * problems into one paragraph. The buttons send a page event that asks for the platform settings,
 * with a platform's key where a single one is meant.
 */
import { Plus, TriangleAlert } from 'lucide-react';
import { isTipService } from '#shared/platforms/list.ts';
import { sentences } from '#shared/sentences.ts';
import { PlatformIcon } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { tell } from '../../services/pageEvents.ts';
import { useWhyReconnect } from '../platforms/index.ts';
import { labelsOf } from './chat/targets.ts';
import { type HomeConnectionRow, signInProblemText } from './connectionRows.ts';
import { likesText, viewersText } from './words.ts';

const openPlatforms = (platform?: string) => tell('sendaro:open-connections', { platform });

/** Says nothing more than that its chat is open. */
const isPlain = (row: HomeConnectionRow, numbers: string) => row.live && !numbers;

/**
 * States in which the platform is set up and merely waits for a stream.
 */
const WAITING = ['waiting_for_live', 'waiting_for_broadcast', 'ended'];

/**
 * The first match wins, from the strongest fact down. An open chat settles it, whatever the other
 * fields say; then come the reasons it can't open, with a missing setup before a wrong name, and
 * only then the state of the connection.
 */
function standingText({ key, live, ready, on, state, rejected }: HomeConnectionRow, isLive: boolean) {
  if (live) return isTipService(key) ? t('listening') : t('chat connected');
  if (!ready) return t('not set up');
  if (rejected) return t('name not found');
  if (!on) return t('off');
  if (state === 'connecting' || state === 'reconnecting') return t('connecting');
  if (WAITING.includes(state)) {
    // A platform may take a minute to notice a stream.
    return isLive ? t("opens once you're live there") : t('waiting for you to go live');
  }
  return state === 'error' ? t('not connected') : t('not connected yet');
}

/** What the platform counts, while it does. One that hasn't noticed the end goes on counting. */
function useNumbers({ key, live, trails }: HomeConnectionRow) {
  // Both hooks run for each platform, even though just one value is used, because React needs the
  // same hooks in the same order on every render.
  const viewers = useLive('liveState', state => state?.platforms[key]?.viewerCount) ?? 0;
  const likes = useLive('tiktokStats', ({ totalLikes }) => totalLikes);
  if (key === 'tiktok') return live ? likesText(likes) : '';
  // An empty text means there is no number worth showing, and the chip falls back to its state. So
  // 0 viewers never appear, and neither does a count from a platform that trails behind the end of
  // the stream.
  return viewers > 0 && !trails ? viewersText(viewers) : '';
}

function ConnectionChip({ row, isLive }: { row: HomeConnectionRow; isLive: boolean }) {
  const { key, label, kind, detail, rejected, live } = row;
  const numbers = useNumbers(row);
  const status = numbers || standingText(row, isLive);
  // A sign-in problem goes ahead of a rejected name when a row has both: it decides the text as
  // well as the button. The chip then shows no viewer numbers unless only the name is at fault.
  if (kind || rejected) {
    return (
      <span className="home-chip" data-alert role="alert" title={detail || undefined}>
        <PlatformIcon platform={key} size={14} isNamed />
        <b>{label}</b> {kind ? t(signInProblemText(kind)) : status}
        <button type="button" className="sd-link" onClick={() => openPlatforms(key)}>
          {kind ? t('Reconnect') : t('Fix the name')}
        </button>
      </span>
    );
  }
  // A connected chat without numbers shows just its label, to keep the row short; the tooltip
  // still has the full status. With "off" and no detail the tooltip is "off", since empty parts
  // are dropped before joining.
  return (
    <span
      className="home-chip"
      data-quiet={!live || undefined}
      title={[status, detail].filter(Boolean).join('. ')}
    >
      <PlatformIcon platform={key} size={14} isNamed />
      <b>{label}</b> {!isPlain(row, numbers) && <span>{status}</span>}
    </span>
  );
}

interface ConnectionChipsProps {
  rows: readonly HomeConnectionRow[];
  /**
   * Used only for the "Add" button: its length decides whether there is anything to add, and its
   * names fill the tooltip.
   */
  notSetUp: readonly HomeConnectionRow[];
  /** A stream runs, if not everywhere. */
  isLive: boolean;
  /** There is a quiet moment to add one. */
  canAdd: boolean;
}

/** The chats that the list is made of, and what each lacks. */
export function ConnectionChips({ rows, notSetUp, isLive, canAdd }: ConnectionChipsProps) {
  // Rows that aren't set up get no chip. If none is left, a single button to connect a platform
  // replaces the whole row, whatever canAdd says.
  const ready = rows.filter(row => row.ready);
  if (ready.length === 0) {
    return (
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        title={t('Twitch, YouTube, TikTok, Kick or Instagram.')}
        onClick={() => openPlatforms()}
      >
        {t('Connect a platform')}
      </button>
    );
  }
  return (
    <>
      {ready.map(row => (
        <ConnectionChip key={row.key} row={row} isLive={isLive} />
      ))}
      {canAdd && notSetUp.length > 0 && (
        <button
          type="button"
          className="sd-chip"
          aria-label={t('Add a platform')}
          title={t('Not set up: {platforms}', { platforms: labelsOf(notSetUp) })}
          onClick={() => openPlatforms()}
        >
          <Plus size={13} aria-hidden="true" />
          {t('Add')}
        </button>
      )}
    </>
  );
}

/** Which sign-ins have run out or lack something, what that costs, and the way back. */
export function NeedsYouCard({ needy, healthy }: Record<'needy' | 'healthy', readonly HomeConnectionRow[]>) {
  // Gives back a function that explains one platform by its key. Calling the hook once up here
  // keeps it out of the loop below, where the number of calls would change with the rows.
  const whyReconnect = useWhyReconnect();
  const ofKind = (wanted: HomeConnectionRow['kind']) => needy.filter(({ kind }) => kind === wanted);
  const expired = ofKind('expired');
  const platforms = labelsOf;
  // Entries that don't apply are false. With two expired logins and one healthy platform, the
  // plural sentence about signing in stands first, the singular one is false, and "is fine" closes
  // the text. Expired logins lead because their chat has stopped, while a missing permission
  // leaves it working.
  const said = [
    expired.length > 1 &&
      sentences([
        t('{platforms} need you to sign in again.', { platforms: platforms(expired) }),
        t('Their chat and events have stopped.'),
      ]),
    expired.length === 1 &&
      sentences([
        t('{platform} login expired.', { platform: platforms(expired) }),
        t('Its chat and events have stopped.'),
      ]),
    ...ofKind('permission').map(({ label }) =>
      t('{platforms} needs one more permission for new features. Chat is still working.', {
        platforms: label,
      }),
    ),
    ...[...ofKind('bot'), ...ofKind('writing')].map(({ key }) => whyReconnect(key)),
    healthy.length > 1 && t('{platforms} are fine.', { platforms: platforms(healthy) }),
    healthy.length === 1 && t('{platforms} is fine.', { platforms: platforms(healthy) }),
  ];
  // With one platform in need, the button names it and passes its key; with several, no key is
  // passed, so that none is singled out.
  const [first] = needy;
  return (
    <section className="ui-card home-needs" role="alert">
      <TriangleAlert size={18} aria-hidden="true" />
      <div>
        <h2 className="ui-section-title">{t('Needs you')}</h2>
        <p>{sentences(said)}</p>
      </div>
      <button
        type="button"
        className="ui-btn"
        onClick={() => openPlatforms(needy.length > 1 ? undefined : first?.key)}
      >
        {needy.length > 1 ? t('Open Platforms') : t('Reconnect {platform}', { platform: first?.label })}
      </button>
    </section>
  );
}
