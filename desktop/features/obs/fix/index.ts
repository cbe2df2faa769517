/*
 * Decides which changes OBS can take now, and runs one on request. Both paths share the last look
 * at OBS: can answers at once from it and renews it in the background, while apply waits for a
 * look before it checks and changes anything. Whatever then goes wrong leaves apply as a sentence
 * for the streamer. Afterwards the look is dropped, since the change may have made it untrue.
 */
import type { ObsCheckItem } from '#shared/contract/obsCheck.ts';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { plainError } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { lowestCeiling } from '#shared/relay/ceilings.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { busyText, CHANGES, type ChangeId, Refusal } from './changes.ts';
import { lookAtObs, type ObsLink, type ObsLook } from './look.ts';
import { profilesFolder } from './profile.ts';

const LOOK_EVERY_MS = 10_000;
/**
 * Its order is also the order in which can lists the changes.
 */
const IDS = Object.keys(CHANGES) as ChangeId[];

/** This PC's status or the cloud's, where the stream goes out from. */
type Status = Partial<Pick<RelayStatus, 'testHold' | 'destinations' | 'obsCheck'>>;

interface Deps {
  obs: ObsLink;
  /** OBS's own folder of profiles. */
  profilesRoot?: string;
  t: Translate;
}

/** The items of the check's main stream. */
function itemsOf({ obsCheck }: Status): ObsCheckItem[] {
  // A feed may come without items; it then counts as one with nothing found.
  const main = obsCheck?.feeds.main;
  return main && 'items' in main ? main.items : [];
}
/** Older services mark none of them: there, what names a ceiling can be mended. */
const canMend = ({ fix, detail }: ObsCheckItem, items: readonly ObsCheckItem[]) =>
  items.some(one => one.fix) ? fix !== undefined : detail.includes('Higher than');
/**
 * Either sign is enough: a destination that is live, or OBS's own stream. A test hold overrules
 * both.
 */
const isLive = ({ testHold, destinations = [] }: Status, { streaming }: ObsLook) =>
  !testHold && (destinations.some(({ state }) => state === 'live') || streaming);

/** What OBS, as it is set up, lets others change. */
const POSSIBLE: Record<ChangeId, (look: ObsLook) => boolean> = {
  // The Simple mode is changed over the link, but the Advanced mode's encoder needs the profile's
  // folder.
  bitrate: ({ pluginSends, isAdvanced, profile }) => !pluginSends && (!isAdvanced || profile !== ''),
  keyint: ({ pluginSends, isAdvanced, profile }) => !pluginSends && isAdvanced && profile !== '',
  // A test hold doesn't help here: OBS itself refuses while an output runs.
  fps: ({ streaming, recording }) => !streaming && !recording,
  audio: () => true,
};

/** Changes in OBS what a check has found fault with, never during a stream. */
export function createObsFix({ obs, profilesRoot = profilesFolder(), t }: Deps) {
  // Null before the first look, without a link and after a failed look; nothing is offered then.
  let look: ObsLook | null = null;
  // Makes the first look due at once. With 0, it would wait until the process is ten seconds old.
  let lookedAt = Number.NEGATIVE_INFINITY;
  let looking: Promise<void> | null = null;

  async function lookNow() {
    try {
      look = obs.isConnected() ? await lookAtObs(obs, profilesRoot) : null;
    } catch (error) {
      // A failure ends here, so those who wait for a look check for null instead of catching. An
      // old look must not outlive it.
      look = null;
      console.warn("[obs-fix] couldn't read OBS:", messageOf(error));
    }
    // Set after a failure too, so that can doesn't ask a broken OBS again on each call.
    lookedAt = performance.now();
  }
  function refresh() {
    // Callers share a look that is under way: an apply that comes during one from can waits for it
    // and starts no second.
    looking ??= lookNow().finally(() => {
      looking = null;
    });
    return looking;
  }

  // Asked only once POSSIBLE has said no. What is left for the last sentence is therefore the
  // Advanced mode without a profile folder.
  function whyImpossible(id: ChangeId, { pluginSends, isAdvanced }: ObsLook) {
    if (id === 'fps') return busyText(t);
    if (pluginSends) {
      return t("The Sendaro plugin sends this stream with its own bitrate. Change it in OBS's Sendaro dock.");
    }
    return id === 'keyint' && !isAdvanced
      ? t(
          "OBS's Simple output mode has no keyframe setting. In OBS: Settings, then Output, set Output Mode to Advanced, then Keyframe Interval to 2 s.",
        )
      : t("Sendaro couldn't find this OBS's settings folder. Change it in OBS: Settings, then Output.");
  }

  async function change(id: string, status: Status) {
    if (!IDS.includes(id as ChangeId)) {
      throw new Refusal(
        t("That setting can't be changed from here. Change it in OBS: Settings, then Output."),
      );
    }
    const known = id as ChangeId;
    // can may have left a look that is seconds old, and a stream could have started since.
    await refresh();
    if (!look) {
      throw new Refusal(
        t(
          "Sendaro isn't linked to OBS, so it can't change OBS's settings. Open OBS, then click Fix in OBS again.",
        ),
      );
    }
    if (isLive(status, look)) {
      throw new Refusal(
        t(
          "You're live, so nothing in OBS was changed. Click Fix in OBS again after you press Stop Streaming.",
        ),
      );
    }
    if (!POSSIBLE[known](look)) throw new Refusal(whyImpossible(known, look));
    const items = itemsOf(status);
    // There may be none, as when no check has run. The change then goes ahead without a fix, and
    // bitrate falls back on the ceiling.
    const item = items.find(one => one.id === known);
    if (item && !canMend(item, items)) {
      throw new Refusal(t("Sendaro can't change this one for you. Follow the steps under it in OBS."));
    }
    // Only enabled destinations of the main stream count, as the bitrate that is changed is that
    // stream's.
    const onMain = (status.destinations ?? []).filter(({ enabled, feed }) => enabled && feed === 'main');
    const ceiling = lowestCeiling(onMain.map(({ platform }) => platform));
    return CHANGES[known]({ obs, look, fix: item?.fix, ceiling, t });
  }

  return {
    /** What can be changed right now, at once. */
    can(status: Status): ChangeId[] {
      if (!obs.isConnected()) return [];
      // Not awaited: this call still answers from the old look, and a later one sees the new.
      if (performance.now() - lookedAt >= LOOK_EVERY_MS) void refresh();
      if (!look || isLive(status, look)) return [];
      const items = itemsOf(status);
      const offered = items.filter(item => item.level !== 'ok' && canMend(item, items)).map(({ id }) => id);
      // Going through IDS leaves out items that have no change, such as codec. With no items at
      // all, whatever OBS allows is offered.
      return IDS.filter(id => POSSIBLE[id](look!) && (items.length === 0 || offered.includes(id)));
    },
    /** Answers what it did, or fails with a sentence. */
    async apply(id: string, status: Status) {
      try {
        const changed = await change(id, status);
        console.log(`[obs-fix] ${id}: ${changed}`);
        return changed;
      } catch (error) {
        // Already worded for the streamer, so it passes unchanged and without a warning in the
        // log.
        if (error instanceof Refusal) throw error;
        const raw = messageOf(error);
        console.warn(`[obs-fix] ${id} failed:`, raw);
        // The link's failures are told apart by their text alone, so new wording there needs a new
        // pattern here.
        if (/disconnect|not connected|timeout|send failed/i.test(raw)) {
          throw new Error(
            t(
              'OBS stopped answering, so nothing was changed. Check that OBS is open, then click Fix in OBS again.',
            ),
          );
        }
        // Node's system errors carry a code, as when a file can't be written. Only those are put
        // into plain words; others get the general sentence.
        const isSystems = (error as NodeJS.ErrnoException).code !== undefined;
        const plain = isSystems && plainError(error);
        throw new Error(plain || t("OBS didn't take the change. Change it in OBS: Settings, then Output."));
      } finally {
        // After a failure too, as part of a change may have gone through. The next can starts a
        // new look and offers nothing until it is there.
        look = null;
        lookedAt = Number.NEGATIVE_INFINITY;
      }
    },
  };
}
export type ObsFixer = ReturnType<typeof createObsFix>;
