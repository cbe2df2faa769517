import { randomBytes } from 'node:crypto';
import { msg } from '#shared/msg.ts';
import { STREAM_STAYS_THERE } from '#shared/otherPc.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { itemsOf, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { createLine } from '../../../lib/inTurn.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import type { Store } from '../../../store/index.ts';
import type { settingsInForce } from '../settingsInForce.ts';
import { createEnhancedBroadcasting } from './enhancedBroadcasting.ts';
import { customServer, hasOurKey, pointedTo, type StreamService } from './oneClick.ts';
import { isTwitchTarget, type ObsTarget, platformOfTarget } from './target.ts';

/** OBS's own stream settings of one profile, stream key included. */
interface Copy extends StreamService {
  /** "" in older copies, and where OBS names none. */
  profile: string;
  /** The key that OBS was given instead, which no other program knows; "" in older copies. */
  ourKey: string;
  /** Twitch's Enhanced Broadcasting was ticked. */
  isEnhanced?: boolean;
  /** OBS may still go by that tick: it was open when it was taken away. */
  isHeeded?: boolean;
}

/** Where OBS's own stream shall go: to the relay, where the streamer had set it, or wherever it goes now. */
const WISHES = ['relay', 'own', 'any'] as const;
type Wish = (typeof WISHES)[number];
function wishOf({ enabled, ingestApp, obsMode }: ReturnType<typeof settingsInForce>): Wish {
  if (!enabled || ingestApp !== 'obs' || obsMode === 'plugin') return 'own';
  return obsMode === 'main' ? 'relay' : 'any';
}

const REOPEN = msg(
  "Close OBS and open it again, or it can't start the stream: Twitch's Enhanced Broadcasting was ticked in it.",
);
const REOPEN_TO_GET_BACK = msg(
  'Close OBS and open it again. Until then it streams to Twitch without Enhanced Broadcasting, which is ticked in it again.',
);
/** What opens a door, in settings of any kind. */
const SECRETS = ['key', 'password', 'bearer_token'];
const newKey = () => randomBytes(12).toString('hex');
/** Signed in to a platform, OBS puts that account's key in place of ours. */
const knowsKeys = (key: string, { ourKey, streamServiceSettings }: Copy) =>
  ourKey === '' || (key !== '' && [ourKey, streamServiceSettings.key].includes(key));
/** OBS keeps what it isn't told. */
const NOTHING_SET: Members = { service: '', server: '', key: '' };
const NEVER_SET_UP: StreamService = { streamServiceType: 'rtmp_common', streamServiceSettings: {} };

interface Deps {
  /** Keeps what the streamer asked for last. */
  keeper: Keeper;
  obs: Pick<ObsWs, 'isConnected' | 'elsewhere' | 'request' | 'isStreaming'> & {
    /** Whether the streamer's own OBS has this stream key on disk, in the profile of that name. */
    keepsStreamKey(profile: string, key: string): Promise<boolean>;
  };
  store: Pick<Store, 'relay' | 'setRelayObsBackup' | 'flushNow'>;
  /** What OBS is told to send to. */
  server: string;
  /** Where people point it by hand, as the app once did too. */
  plainServer: string;
  /** Both, of every other copy of the app, such as the practice copy. */
  otherServers: readonly string[];
  inForce: () => ReturnType<typeof settingsInForce>;
  /** The relay could take the stream. */
  canRun: () => boolean;
  /** Null where that can't be told. */
  hasPlugin: () => boolean | null;
  t: Translate;
  /** The streamer had it switched, or tried to. */
  onSwitched(): void;
}

/** Where OBS's own stream goes: to the relay, or back to where the streamer had set it. Never changed while it is live. */
export function createObsFeeding({
  keeper,
  obs,
  store,
  server,
  plainServer,
  otherServers,
  inForce,
  canRun,
  hasPlugin,
  t,
  onSwitched,
}: Deps) {
  const inTurn = createLine();
  const enhanced = createEnhancedBroadcasting(obs);
  /** As OBS told last. */
  let target: ObsTarget | null = null;
  /** That is nothing that the streamer has set. */
  let isOurs = false;
  /** The profile that was open in OBS then; null while OBS hasn't told. */
  let openProfile: string | null = null;
  let otherProfiles: string[] = [];
  /** The stream key that OBS told last. */
  let keyNow = '';
  /** The profiles whose keys the program that answers as OBS has known since it was opened. */
  const known = new Set<string>();
  /** Why it isn't switched yet. */
  let note = '';
  /** It still goes by settings that are no longer its own. */
  let mustReopen = false;
  /** It has its tick for Enhanced Broadcasting back, and doesn't heed that yet. */
  let lacksEnhanced = false;
  /** OBS may have been open before the app, and have read its settings long ago. */
  let mayBeOlder = true;
  const file = keeper.file({ name: 'relay/obs-wish.json', area: 'relay', content: () => asked });
  const saved = file.load();
  /** `settings`: what the settings wished for by then. Once they wish for something else, that counts. */
  let asked: { settings: unknown; wish?: Wish } = {
    settings: own(saved, 'settings'),
    wish: WISHES.find(one => one === own(saved, 'wish')),
  };
  let isDone = false;

  function ask(wish: Wish) {
    asked = { settings: wishOf(inForce()), wish };
    isDone = false;
    return file.saveNow();
  }

  /** The same address on another PC leads to that one. */
  const isOneOf = (address: string, servers: readonly string[]) =>
    !obs.elsewhere() && servers.includes(address);
  const isHere = (address: string) => isOneOf(address, [server, plainServer]);
  const isPointed = () => isHere(target?.server ?? '');

  function copies(): Copy[] {
    const backup = store.relay.obsBackup;
    if (!backup) return [];
    const list = 'profiles' in backup ? itemsOf(backup.profiles) : [backup];
    return list.map(one => ({
      profile: toText(own(one, 'profile')),
      ourKey: toText(own(one, 'ourKey')),
      streamServiceType: toText(own(one, 'streamServiceType')),
      streamServiceSettings: membersOf(own(one, 'streamServiceSettings')),
      isEnhanced: own(one, 'isEnhanced') === true,
      isHeeded: own(one, 'isHeeded') === true,
    }));
  }
  function keep(list: readonly Copy[]) {
    store.setRelayObsBackup(list.length > 0 ? { profiles: list } : null);
    return store.flushNow();
  }

  async function readTarget() {
    const now = await obs.request('GetStreamServiceSettings');
    const service: StreamService = {
      streamServiceType: toText(now.streamServiceType),
      streamServiceSettings: membersOf(now.streamServiceSettings),
    };
    const setting = (name: string) => toText(service.streamServiceSettings[name]);
    const address = setting('server');
    const isOnThisPc = isHere(address) || isOneOf(address, otherServers);
    // The service that is named beside our address gets nothing.
    target = { service: isOnThisPc ? '' : setting('service'), server: address };
    isOurs = isOnThisPc || hasOurKey(service, copies());
    keyNow = setting('key');
    const copy = ownCopy();
    if (copy && knowsKeys(keyNow, copy)) known.add(copy.profile);
    return service;
  }
  /** An OBS that names none has one. */
  async function readProfile() {
    const list = await obs.request('GetProfileList').catch(() => null);
    const open = toText(list?.currentProfileName);
    otherProfiles = itemsOf(list?.profiles)
      .map(toText)
      .filter(name => name !== open);
    openProfile = open;
    return open;
  }
  /** Of the open profile, or the newest. A profile may have been renamed or copied in OBS since: our key tells. */
  function ownCopy(saved = copies()) {
    if (openProfile === null) return saved.at(-1);
    return (
      saved.find(one => one.profile === openProfile) ??
      saved.find(({ ourKey }) => ourKey !== '' && ourKey === keyNow) ??
      saved.find(one => one.profile === '')
    );
  }

  function later(why: string) {
    note = why;
    return false;
  }

  function noteInCopy(fields: Partial<Copy>) {
    const copy = ownCopy();
    if (copy) keep(copies().map(one => (one.profile === copy.profile ? { ...one, ...fields } : one)));
  }

  /** Answers why OBS stays as it is; "" where it is told all. */
  async function tellServer(profile: string) {
    const now = await readTarget();
    const before = (isOurs ? ownCopy() : now) ?? NEVER_SET_UP;
    // With Enhanced Broadcasting, Twitch itself names the server, and OBS would stream past this one.
    const isPast = ownCopy()?.isHeeded || (await enhanced.isOn());
    const ourKey = newKey();
    const key = (isOurs && toText(now.streamServiceSettings.key)) || ourKey;
    const next = isPast ? customServer(server, key) : await pointedTo(server, key, before, obs);
    if (target?.server === server && now.streamServiceType === next.streamServiceType) return '';
    if (!canRun()) {
      return msg("Sendaro can't take your stream yet, so OBS keeps its own settings until then.");
    }
    if (await obs.isStreaming()) {
      return msg('OBS is live. It will be switched to the relay after this stream ends.');
    }
    // What points at a relay of this PC already is none of the streamer's own settings.
    if (!isOurs) {
      const others = copies().filter(one => one.profile !== profile);
      const isHeeded = ownCopy()?.isHeeded === true;
      // On disk first: the key in them may stand nowhere else.
      if (!keep([...others, { profile, ourKey, ...now, isHeeded }])) {
        return msg("OBS's own stream settings couldn't be saved, so OBS stays as it is.");
      }
    }
    await obs.request('SetStreamServiceSettings', next);
    await readTarget();
    console.log('[relay] OBS stream output now goes to the relay (previous settings saved)');
    return '';
  }

  async function endEnhanced(profile: string) {
    if (!(await enhanced.isOn()) || (await obs.isStreaming())) return;
    noteInCopy({ isEnhanced: true, isHeeded: !lacksEnhanced });
    const isRead = await enhanced.turn(false, profile);
    mustReopen = !isRead && !lacksEnhanced;
    lacksEnhanced = false;
    if (mustReopen) return;
    noteInCopy({ isHeeded: false });
    await tellServer(profile);
  }

  async function point() {
    if (obs.elsewhere()) return later(STREAM_STAYS_THERE);
    if (!obs.isConnected()) {
      mayBeOlder = false;
      return later(msg("Connect OBS (Tools → Actions → OBS) so the app can send OBS's stream to the relay."));
    }
    const profile = await readProfile();
    const why = await tellServer(profile);
    // One that has an older address of ours moves on when it can.
    if (!isPointed()) return later(why);
    await endEnhanced(profile);
    note = mustReopen ? REOPEN : '';
    return true;
  }

  function restored() {
    note = lacksEnhanced ? REOPEN_TO_GET_BACK : '';
    return true;
  }

  /** Somebody may have typed over our key. Whatever else answers in OBS's place can't write into the streamer's files. */
  async function provesItself(profile: string, { streamServiceType, streamServiceSettings }: StreamService) {
    const key = newKey();
    await obs.request('SetStreamServiceSettings', {
      streamServiceType,
      streamServiceSettings: { ...streamServiceSettings, key },
    });
    return obs.keepsStreamKey(profile, key);
  }

  /** Answers whether nothing is left to be put back in the profile that is open. */
  async function restore() {
    // What is kept is of this PC's OBS.
    if (obs.elsewhere()) return leave();
    const saved = copies();
    if (saved.length === 0) return restored();
    if (!obs.isConnected()) {
      return later(msg("Connect OBS so the app can put OBS's stream settings back."));
    }
    const profile = await readProfile();
    const now = await readTarget();
    const copy = ownCopy(saved);
    if (!copy) return restored();
    let mayDrop = known.has(copy.profile);
    // What the streamer has set since then stays.
    if (!isOurs) mayDrop ||= copy.ourKey === '' || !(await obs.keepsStreamKey(copy.profile, copy.ourKey));
    else {
      if (await obs.isStreaming()) {
        return later(msg('OBS is live. Its stream settings go back after this stream ends.'));
      }
      mayDrop ||= await provesItself(profile, now);
      const { streamServiceType } = copy;
      const streamServiceSettings = { ...NOTHING_SET, ...copy.streamServiceSettings };
      // Any program may answer in OBS's place. It keeps the keys that it has, and gets none.
      for (const name of mayDrop ? [] : SECRETS) {
        if (name in streamServiceSettings)
          streamServiceSettings[name] = toText(now.streamServiceSettings[name]);
      }
      await obs.request('SetStreamServiceSettings', { streamServiceType, streamServiceSettings });
      // One that was never opened without the tick streams by it still.
      if (copy.isEnhanced) lacksEnhanced = !(await enhanced.turn(true, profile)) && !copy.isHeeded;
      await readTarget();
      console.log('[relay] OBS stream settings restored');
    }
    // Of a copied profile, the other one is still to get it back.
    if (mayDrop && !otherProfiles.includes(copy.profile)) keep(saved.filter(one => one !== copy));
    return restored();
  }

  /** A failure becomes the note. */
  const noted = (step: () => Promise<boolean>) => inTurn(step).catch(error => later(messageOf(error)));

  async function leave() {
    note = '';
    return true;
  }
  const STEPS: Record<Wish, () => Promise<boolean>> = { relay: point, own: restore, any: leave };

  /** On the streamer's word: fails with why it can't be. */
  async function switchNow(wish: Wish) {
    await ask(wish);
    isDone = await inTurn(STEPS[wish]).finally(onSwitched);
    if (!isDone) throw new Error(note);
  }

  /** The open profile streamed to Twitch, before it was pointed here. */
  function usedTwitch() {
    const { service, server: address } = ownCopy()?.streamServiceSettings ?? {};
    return isTwitchTarget({ service: toText(service), server: toText(address) });
  }

  /** The plugin sends a copy beside OBS's own stream to Twitch. With OBS set to another platform, it doesn't. */
  function mode() {
    const { obsMode } = inForce();
    const isElsewhere = target !== null && !(isOurs ? usedTwitch() : isTwitchTarget(target));
    return obsMode === 'plugin' && hasPlugin() && isElsewhere ? 'manual' : obsMode;
  }

  /** The platforms whose viewers get OBS's own stream, whatever the relay does. */
  function direct() {
    if (inForce().ingestApp !== 'obs' || isOurs) return [];
    // The plugin's copy is made beside OBS's own stream to Twitch.
    if (!target) return mode() === 'plugin' ? ['twitch'] : [];
    return [platformOfTarget(target, store.relay.destinations)].filter(id => id !== null);
  }

  return {
    mode,
    direct,
    isPointed,
    target: () => target,
    note: () => t(note),
    /** OBS must be opened anew first, which the note says. */
    isStuck: () => note === REOPEN,
    /** It has to be opened anew as well, but streams. */
    lacksEnhanced: () => note === REOPEN_TO_GET_BACK,
    usedTwitch,
    readTarget: async () => void (await readTarget()),
    /** OBS was started, or has opened a profile: it has read all that is set. */
    noteOpened() {
      if (obs.elsewhere()) return;
      known.clear();
      mustReopen = false;
      lacksEnhanced = false;
      const saved = copies();
      if (!mayBeOlder && saved.some(one => one.isHeeded)) {
        keep(saved.map(one => ({ ...one, isHeeded: false })));
      }
      mayBeOlder = false;
    },

    /** After a save of the settings. One that has nothing to do with OBS's stream leaves OBS alone. */
    async settingsSaved() {
      const wish = wishOf(inForce());
      if (wish !== asked.settings || !asked.wish) await ask(wish);
      if (!isDone) isDone = await noted(STEPS[asked.wish ?? wish]);
    },
    /** OBS is there, has another profile open, or has stopped streaming: what had to wait is done now. */
    async catchUp() {
      isDone = await noted(STEPS[asked.wish ?? wishOf(inForce())]);
      if (obs.isConnected()) await readTarget().catch(() => {});
    },

    pointNow: () => switchNow('relay'),
    restoreNow: () => switchNow('own'),
  };
}
export type ObsFeeding = ReturnType<typeof createObsFeeding>;
