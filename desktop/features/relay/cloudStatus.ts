/*
 * Fills the gaps in what a remote service reports, so that whoever reads the result needs no test
 * for members that were left out. The service's own members are laid over fixed defaults, and a
 * few are replaced where their shape doesn't fit.
 */
import type { BrbStatus } from '#shared/contract/brbClips.ts';
import type { RelayFeedStatus, RelayStatus } from '#shared/contract/relay.ts';
import { isList, isText, itemsOf, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';

const QUIET: RelayFeedStatus = {
  ...{ ready: false, online: false, since: 0, kbps: 0 },
  ...{ tracks: [], format: null, holdingSince: 0 },
};
const NO_CLIP: BrbStatus = {
  ...{ name: '', at: 0, made: null, ready: false },
  ...{ stale: false, sourceKept: false, job: null, obsOutput: null },
};
const NOWHERE: RelayStatus['ingest'] = { server: '', main: '', vertical: '' };

const DESTINATION_TEXTS = ['id', 'platform', 'label', 'name', 'state', 'feed'];

/**
 * The raw members are spread first, so the texts and the filtered problems below replace whatever
 * came under the same names.
 */
export const wholeDestination = (destination: unknown): Members => ({
  ...membersOf(destination),
  ...Object.fromEntries(DESTINATION_TEXTS.map(name => [name, toText(own(destination, name))])),
  problems: itemsOf(own(destination, 'problems')).filter(isText),
});

/** The service may leave anything out: what pages count on is there all the same. */
export function wholeStatus(status: Members): Members {
  const feeds = membersOf(status.feeds);
  // Defaults stand before the sent members: a main feed of { online: true } ends up online, with
  // kbps still 0.
  return {
    ...status,
    feeds: {
      main: { ...QUIET, ...membersOf(feeds.main) },
      vertical: { ...QUIET, ...membersOf(feeds.vertical) },
    },
    brb: { ...NO_CLIP, ...membersOf(status.brb) },
    ingest: { ...NOWHERE, ...membersOf(status.ingest) },
    lastReport: isList(own(status.lastReport, 'platforms')) ? status.lastReport : null,
    // Its page says so where the service has none.
    video: isList(own(status.video, 'library')) ? status.video : undefined,
  };
}
