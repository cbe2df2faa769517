/*
 * Turns one entry of the team's activity log into the words that follow a person's name. The
 * action picks a function from the map, and that function gets the detail as text, with null and
 * undefined made ''. Most ignore the detail; the rest put it into the sentence or first take it
 * apart with a pattern. An action that the map doesn't hold comes back as its own name, so the log
 * still has something to show.
 */
import { comma, msg, t } from '../../../i18n/index.ts';
import { permissionTitle, roleLabel } from './permissions.ts';

type Words = (detail: string) => string;

const plainly =
  (text: string): Words =>
  () =>
    t(text);
const about =
  (name: string, text: string): Words =>
  detail =>
    t(text, { [name]: detail });
/**
 * An empty detail reads as "a platform", so the sentence stays whole: platformStart with '' gives
 * "restarted a platform".
 */
const platform =
  (text: string): Words =>
  detail =>
    t(text, { platform: detail || t('a platform') });

/** "Ann: +info -live": what was given to somebody, and what was taken. */
function permissionWords(detail: string) {
  // The name ends at the first ": " that a sign follows, so a name may hold colons: "Ann: B: +info
  // -live" gives "Ann: B" and "+info -live". Without a match, the whole detail is the name and
  // there are no changes.
  const [, who = detail, changes = ''] = /^(.*?): (?=[+-])(.*)$/s.exec(detail) ?? [];
  const list = (sign: string) =>
    changes
      .split(/\s+/)
      .filter(entry => entry.startsWith(sign))
      .map(entry => entry.slice(1))
      .map(permissionTitle)
      .join(comma());
  const [on, off] = [list('+'), list('-')];
  if (on && off) return t('changed what {who} can do: on {on}, off {off}', { who, on, off });
  if (on) return t('let {who} use {what}', { who, what: on });
  return t('took {what} away from {who}', { who, what: off });
}

function roleWords(detail: string) {
  // Greedy, so only the last ": " before a role splits the text and a name with a colon stays in
  // one piece.
  const [, who = detail, role] = /^(.*): (mod|producer)$/s.exec(detail) ?? [];
  return t('made {who} {role}', { who, role: roleLabel(role) });
}

/**
 * A Map and not a plain object, because the action is any text: "constructor" would find an
 * inherited member on an object, but finds nothing here. The texts are translated at each call,
 * not when the module loads.
 */
const ACTIVITY_WORDS = new Map<string, Words>(
  Object.entries({
    info: detail =>
      detail ? t('changed the title to "{title}"', { title: detail }) : t('changed the stream info'),
    chat: plainly(msg('sent a chat message')),
    poll: plainly(msg('started a poll or prediction')),
    pollEnd: plainly(msg('ended a poll or prediction')),
    bot: detail =>
      detail === 'on'
        ? t('turned the bot on')
        : detail === 'off'
          ? t('turned the bot off')
          : t('changed the bot'),
    mod: plainly(msg('moderated chat')),
    perms: permissionWords,
    quote: plainly(msg('added a quote')),
    quoteRemove: plainly(msg('removed a quote')),
    end: plainly(msg('ended the stream')),
    endUndo: plainly(msg('brought the stream back')),
    pause: plainly(msg('paused the stream')),
    youtubeLive: plainly(msg('started the YouTube broadcast')),
    platformStart: platform(msg('restarted {platform}')),
    platformStop: platform(msg('stopped {platform}')),
    platform(detail) {
      // Cuts only an ending ": on" or ": off", so "X: on" names "X". A detail without either is
      // all name, and reads as turned off.
      const name = detail.replace(/: (?:on|off)$/, '');
      return detail.endsWith(': on')
        ? t('turned {platform} on', { platform: name })
        : t('turned {platform} off', { platform: name });
    },
    settings: plainly(msg('changed going live or disconnect protection')),
    brbClip: plainly(msg('changed the BRB clip')),
    brbClipRemove: plainly(msg('removed the BRB clip')),
    videoAdd: plainly(msg('added a video')),
    videoEdit: plainly(msg('edited the videos')),
    videoRemove: plainly(msg('removed a video')),
    video: plainly(msg('used Stream a video')),
    videoSchedule: plainly(msg('changed the video schedule')),
    invite: detail => t('invited {who}', { who: detail.replace(/ \((?:mod|producer).*\)$/s, '') }),
    inviteCancel: about('who', msg('took back the invite for {who}')),
    remove: about('who', msg('removed {who} from the team')),
    role: roleWords,
    join: plainly(msg('joined the team')),
    leave: plainly(msg('left the team')),
    decline: plainly(msg('turned down the invite')),
  } satisfies Record<string, Words>),
);

/** What somebody did, behind their name. The service may log more than this app knows of. */
export const activityWords = (action: string, detail?: string | null) =>
  ACTIVITY_WORDS.get(action)?.(detail ?? '') ?? action;
