/*
 * Gives each kind of music event a tone and a short label, and draws the two as a pill. Success
 * marks what was done, accent what is merely information, warning a request that was turned down
 * or found no song, and danger something that failed or isn't available. Because the table is a
 * Record over MusicEventKind, a new kind without an entry here doesn't compile.
 */
import type { MusicEventKind } from '#shared/contract/music.ts';
import { msg } from '#shared/msg.ts';
import { StatusPill } from '../../../components/controls/index.ts';
import type { PillTone } from '../../../components/controls/props.ts';
import { t } from '../../../i18n/index.ts';

/** What became of a request, in a word or two. */
const KINDS: Record<MusicEventKind, readonly [PillTone, string]> = {
  queued: ['success', msg('Queued')],
  skipped: ['success', msg('Skipped')],
  revoked: ['success', msg('Revoked')],
  nowPlaying: ['accent', msg('Now playing')],
  usage: ['accent', msg('Usage shown')],
  useRedeem: ['accent', msg('Sent to the reward')],
  revokeEmpty: ['accent', msg('Nothing to revoke')],
  requestsOff: ['warning', msg('Requests OFF')],
  audienceFollowers: ['warning', msg('Denied · needs follower')],
  audienceSubs: ['warning', msg('Denied · needs sub/mod')],
  audienceMods: ['warning', msg('Denied · mods only')],
  cooldown: ['warning', msg('Cooldown')],
  perUserCap: ['warning', msg('Per-user cap')],
  queueFull: ['warning', msg('Queue full')],
  perUserStreamCap: ['warning', msg('Per-user cap for the stream')],
  streamCap: ['warning', msg('Cap for the stream')],
  explicit: ['warning', msg('Explicit blocked')],
  alreadyQueued: ['warning', msg('Duplicate')],
  notFound: ['warning', msg('Not found')],
  tooLong: ['warning', msg('Too long')],
  blockedArtist: ['warning', msg('Artist blocked')],
  blockedKeyword: ['warning', msg('Title keyword blocked')],
  blockedGenre: ['warning', msg('Genre blocked')],
  skipModOnly: ['warning', msg('Skip mods only')],
  searchFailed: ['danger', msg('Search failed')],
  queueFailed: ['danger', msg('Queue failed')],
  noDevice: ['danger', msg('No Spotify device')],
  noPremium: ['danger', msg('No Spotify premium')],
  notConnected: ['danger', msg('Spotify not connected')],
  skipFailed: ['danger', msg('Skip failed')],
  revokeFailed: ['danger', msg('Revoke failed')],
};

export function KindPill({ kind }: { kind: MusicEventKind }) {
  // The table is built once, when the module loads, and holds labels only marked by msg. They go
  // through t at each render, so the pill uses the language in force when it is drawn. For
  // example, queueFull gives the warning tone and the label "Queue full".
  const [tone, label] = KINDS[kind];
  return (
    <StatusPill tone={tone} dot={false}>
      {t(label)}
    </StatusPill>
  );
}
