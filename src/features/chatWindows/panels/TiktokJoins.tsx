/*
 * Shows the three newest joins of a TikTok live with one badge each, and sounds a chime when a new
 * one comes. The first entry of `recentJoins` is taken as the newest, and its time and name
 * together tell one join from the next. The chime's switch is a window setting, which the bell in
 * the panel's header turns.
 */
import { Bell, BellOff, LogIn } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { isObject, toText } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { createChimeSink } from '../../chat/sounds/index.ts';
import { useWindowSettings } from '../window/chatWindow.ts';
import { Panel } from './Panel.tsx';
import { Person } from './Person.tsx';

const LOUDNESS = 0.18;

/** The first that a viewer wears is the one to show. */
const BADGE_COLORS: Readonly<Record<string, string>> = {
  broadcaster: '#fb7185',
  moderator: '#10b981',
  mod: '#10b981',
  topGifter: '#fbbf24',
  subscriber: '#fbbf24',
  sub: '#fbbf24',
  vip: '#f472b6',
  fansClub: '#38bdf8',
  userGrade: '#22d3ee',
};

/**
 * Goes through the known kinds in the order of `BADGE_COLORS`, not in the order worn: a viewer
 * with a subscriber and a moderator badge shows "MOD". That makes the order of the keys there
 * matter.
 */
function JoinBadge({ badges }: { badges: readonly unknown[] }) {
  // The badges come untyped, so whatever isn't an object is dropped before its fields are read.
  const worn = badges.filter(isObject);
  const named = Object.keys(BADGE_COLORS)
    .map(kind => ({ kind, badge: worn.find(({ set_id, id }) => set_id === kind || id === kind) }))
    .find(({ badge }) => badge);
  // With no known kind, the first badge worn is shown, in the gray fallback color.
  const badge = named?.badge ?? worn[0];
  if (!badge) return null;
  // The matched name from the table comes first, then the badge's own `set_id`, then its `id`. Its
  // first three letters make the label, so "topGifter" reads "TOP".
  const kind = named?.kind ?? (toText(badge.set_id) || toText(badge.id));
  const text = toText(badge.text);
  return (
    <span
      translate="no"
      className="join-badge"
      style={{ '--own': BADGE_COLORS[kind] ?? '#94a3b8' }}
      title={text ? `${kind}: ${text}` : kind}
    >
      {kind.slice(0, 3).toUpperCase()}
    </span>
  );
}

const play = createChimeSink();

/** Sounds for each viewer who comes after it was switched on. */
function useJoinChime(isOn: boolean, newest: string) {
  // Undefined until the first look with the chime on, which only takes note of who is there
  // already.
  const heard = useRef<string>(undefined);
  useEffect(() => {
    if (!isOn) return;
    // An empty `newest` makes no sound, but is noted all the same: an empty list is a known state,
    // so the first viewer after it does chime.
    if (heard.current !== undefined && newest && heard.current !== newest) void play('join', LOUDNESS);
    heard.current = newest;
  }, [isOn, newest]);
}

/** The newest viewers of the TikTok live. */
export function TiktokJoins() {
  const { settings, change } = useWindowSettings();
  const { recentJoins } = useLive('tiktokStats');
  const isOn = settings.tiktokJoinSoundEnabled;
  const [newest] = recentJoins;
  // Called here and not inside the panel's children, so the chime goes on while the panel is
  // folded. The time is part of the text, so the same viewer joining again counts as new.
  useJoinChime(isOn, newest ? `${newest.joinedAt} ${newest.user}` : '');
  const title = isOn ? t('Mute join chime') : t('Enable join chime');
  const Sign = isOn ? Bell : BellOff;
  return (
    <Panel
      name="tiktokJoins"
      icon={LogIn}
      title={t('TikTok Joins')}
      action={
        <button
          type="button"
          className="panel-bell"
          title={title}
          aria-label={title}
          aria-pressed={isOn}
          onClick={() => change({ tiktokJoinSoundEnabled: !isOn })}
        >
          <Sign size={14} aria-hidden="true" />
        </button>
      }
    >
      {recentJoins.length === 0 && <p>{t('Waiting for joins…')}</p>}
      {recentJoins.slice(0, 3).map(({ user, avatarUrl, badges, joinedAt }) => (
        <Person key={`${joinedAt} ${user}`} user={user} avatarUrl={avatarUrl} size={26}>
          <JoinBadge badges={badges} />
        </Person>
      ))}
    </Panel>
  );
}
