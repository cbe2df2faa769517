/*
 * Gathers what speaks against streaming a list of videos and decides whether the stream may start.
 * createVideoCheck binds the library and the translator; the check it returns takes the videos,
 * the loop choice and a snapshot of the situation, and answers with sorted items and an ok flag.
 * For each video itemOf asks the library and gives at most one item. Nothing is remembered between
 * calls, so an answer holds just for the moment it was asked.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { overloadedBy, withCeilings } from '#shared/relay/ceilings.ts';
import type { RelayDestination } from '#shared/relay/destinations.ts';
import {
  checkItem,
  type RelayCheckItem,
  sortItems,
  uploadItem,
  videoRuleItems,
} from '#shared/relay/rules/index.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import { amount } from '#shared/written.ts';
import type { Library } from './library.ts';

interface Situation {
  toolsProblem: { title: string; detail: string } | null;
  isEnabled: boolean;
  isInCloud: boolean;
  destinations: readonly RelayDestination[];
  /** A private test waits, or may go on in a moment. */
  isPrivate: boolean;
  /** The streaming program streams into the relay. */
  isObsOn: boolean;
}

interface Deps {
  library: Pick<Library, 'job' | 'hasFile' | 'isReady' | 'isStale' | 'isSourceMissing'>;
  t: Translate;
}

/**
 * Average bitrate from size and length: 75,000,000 bytes over 100 seconds are 600,000,000 bits, so
 * 6000 kbps. A length of 0 gives 0 instead of Infinity or NaN.
 */
const kbpsOf = ({ bytes, seconds }: RelayVideo) =>
  seconds > 0 ? Math.round((bytes * 8) / seconds / 1000) : 0;

export const testItem = (t: Translate) =>
  checkItem(
    'fix',
    'video-obs',
    t("Your private test hasn't ended."),
    t('Stop the stream in OBS, or cancel the test on Home.'),
  );

/** What stands between these videos and the platforms. Only items to fix keep them from starting. */
export function createVideoCheck({ library, t }: Deps) {
  // The first case that fits wins, so the order matters: an unfinished or failed job is named
  // before the files are looked at, and the bitrate comes last. An empty list means there is
  // nothing to say.
  function itemOf(video: RelayVideo, platforms: readonly string[]): RelayCheckItem[] {
    const { id, name } = video;
    const job = library.job(id);
    const isMissing = library.isSourceMissing(video);
    const item = (level: RelayCheckItem['level'], what: string, title: string, detail = '') => [
      checkItem(level, `video-${what}-${id}`, title, detail),
    ];
    if (job?.state === 'downloading') {
      const detail = t("It can stream once it's downloaded and ready.");
      return item('fix', 'down', t('"{name}" is still downloading.', { name }), detail);
    }
    if (job?.state === 'waiting' || job?.state === 'preparing') {
      return item(
        'info',
        'wait',
        t('"{name}" is still getting ready.', { name }),
        t("It starts once it's ready."),
      );
    }
    if (job?.state === 'error') {
      return item('fix', 'err', t('"{name}" couldn\'t be made ready.', { name }), job.error);
    }
    if (!library.hasFile(video) && isMissing) {
      const detail = t('Remove it and add the file again.');
      return item('fix', 'gone', t('"{name}" isn\'t on this PC any more.', { name }), detail);
    }
    // The file exists here, since the case above took the videos with neither file nor source.
    // Without the source it can't be made again, so this blocks the start, unlike the stale case
    // below.
    if (!library.isReady(video) && isMissing) {
      return item(
        'fix',
        'stale',
        t('"{name}" needs making again for your OBS audio settings, and the original file is gone.', {
          name,
        }),
        t('Remove it and add the file again, or turn off disconnect protection.'),
      );
    }
    if (library.isStale(video)) {
      const title = t('"{name}" is made again for your OBS audio settings before it plays.', { name });
      return item('info', 'stale', title);
    }
    const kbps = kbpsOf(video);
    const overloaded = overloadedBy(kbps, platforms);
    if (overloaded.length === 0) return [];
    return item(
      'warn',
      'kbps',
      t('"{name}" has about {kbps} kbps.', { name, kbps: amount(kbps) }),
      t(
        "Higher than {names} allows. Viewers there may buffer, or the stream may be refused. Remove it and add the file again: it's then made to fit.",
        { names: withCeilings(overloaded, t) },
      ),
    );
  }

  return (videos: readonly RelayVideo[], loop: boolean, situation: Situation) => {
    const { toolsProblem, isEnabled, isInCloud, isPrivate, isObsOn } = situation;
    // Leaves early with a single item: tools, platforms and videos aren't looked at.
    if (isInCloud) {
      // Only a start that was scheduled earlier gets here: the page speaks to the cloud.
      const detail = t('Schedule the video there, or pick "This PC" again in Platforms.');
      const item = checkItem('fix', 'cloud', t('Your stream goes out from the cloud now.'), detail);
      return { ok: false, items: [item] };
    }
    // Two enabled destinations on one platform give one entry in platforms, but still count as two
    // for uploadItem.
    const destinations = situation.destinations.filter(({ enabled, feed }) => enabled && feed === 'main');
    const platforms = [...new Set(destinations.map(({ platform }) => platform))];
    // Gives a list to spread, empty when nothing is wrong. The texts are built in either case,
    // hence the ?. and ?? for a toolsProblem that is null.
    const fix = (
      isWrong: boolean,
      ...item: [id: string, title: string, detail?: string, action?: 'enable']
    ) => (isWrong ? [checkItem('fix', ...item)] : []);
    // The item for a running OBS and testItem share the id video-obs, so the private test is named
    // only while OBS is off. The 0 in Math.max covers an empty list, which would otherwise give
    // -Infinity; of several videos the highest bitrate counts.
    const items = sortItems([
      ...fix(toolsProblem !== null, 'tools', toolsProblem?.title ?? '', toolsProblem?.detail),
      ...fix(!isEnabled, 'off', t('Sendaro is off.'), t('Turn it on at the top of Platforms.'), 'enable'),
      ...fix(
        destinations.length === 0,
        'none',
        t('No platforms turned on.'),
        t('Add a platform in Platforms and turn it on.'),
      ),
      ...fix(videos.length === 0, 'video-none', t('Pick a video to stream.')),
      ...videos.flatMap(video => itemOf(video, platforms)),
      ...fix(
        isObsOn,
        'video-obs',
        t('OBS is streaming to Sendaro right now.'),
        t("Stop the stream in OBS first. The video can't share the stream with OBS."),
      ),
      ...(isPrivate && !isObsOn ? [testItem(t)] : []),
      ...videoRuleItems(new Set(platforms), loop, t),
      ...uploadItem(Math.max(0, ...videos.map(kbpsOf)), destinations.length, t, { isVideo: true }),
    ]);
    return { ok: items.every(({ level }) => level !== 'fix'), items };
  };
}

/** As one sentence after the other. */
export const sayItem = ({ title, detail }: RelayCheckItem) => `${title} ${detail}`.trim();
