import { randomBytes } from 'node:crypto';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { itemsOf, membersOf, own, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { createLine } from '../../../lib/inTurn.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import type { Store } from '../../../store/index.ts';
import type { settingsInForce } from '../settingsInForce.ts';
import { createEnhancedBroadcasting } from './enhancedBroadcasting.ts';
import {
  type Copy,
  type Feeding,
  isHeeded,
  isOnThisPc,
  isOurs,
  isPointed,
  knowsKey,
  nextStep,
  type ObsNow,
  ownCopy,
  REOPEN,
  REOPEN_TO_GET_BACK,
  type Step,
  WISHES,
  type Wish,
} from './feeding.ts';
import { OLDER_KEY, readOutputKind, type StreamService, targetIn } from './oneClick.ts';
import { isTwitchTarget, type ObsTarget, platformOfTarget } from './target.ts';

/** Whoever isn't where it shall be by then doesn't do as it is told. */
const MOST_STEPS = 8;
const newKey = () => randomBytes(12).toString('hex');

function wishOf({ enabled, ingestApp, obsMode }: ReturnType<typeof settingsInForce>): Wish {
  if (!enabled || ingestApp !== 'obs' || obsMode === 'plugin') return 'own';
  return obsMode === 'main' ? 'relay' : 'any';
}

interface Deps extends Pick<Feeding, 'server' | 'plainServer' | 'otherServers'> {
  /** Keeps what the streamer asked for last. */
  keeper: Keeper;
  obs: Pick<ObsWs, 'isConnected' | 'elsewhere' | 'request' | 'isStreaming'> & {
    /**
     * Whether the streamer's own OBS has this stream key on disk, in the profile of that name. Null where it has none of
     * that name, or can't be found.
     */
    keepsStreamKey(profile: string, key: string): Promise<boolean | null>;
  };
  store: Pick<Store, 'relay' | 'setRelayObsBackup' | 'flushNow'>;
  inForce: () => ReturnType<typeof settingsInForce>;
  /** The relay could take the stream. */
  canRun: () => boolean;
  /** Null where that can't be told. */
  hasPlugin: () => boolean | null;
  t: Translate;
  /** The streamer had it switched, or tried to. */
  onSwitched(): void;
}

/** Tells OBS where its own stream goes, and keeps what the streamer had set there. */
export function createObsFeeder(deps: Deps) {
  const { keeper, obs, store, server, plainServer, otherServers, inForce, canRun, hasPlugin, t } = deps;
  const inTurn = createLine();
  const enhanced = createEnhancedBroadcasting(obs);
  const file = keeper.file({
    name: 'relay/obs-wish.json',
    area: 'relay',
    holds: 'object',
    content: () => asked,
  });
  const saved = file.load();
  /** `settings`: what the settings wished for by then. Once they wish for something else, that counts. */
  let asked: { settings: unknown; wish?: Wish } = {
    settings: own(saved, 'settings'),
    wish: WISHES.find(one => one === own(saved, 'wish')),
  };
  /** What came of the last wish. */
  let outcome: { doneFor: Wish | null; note: string } = { doneFor: null, note: '' };
  let told: Pick<Feeding, 'obs' | 'heeds' | 'isProven'> = { obs: null, heeds: null, isProven: null };
  /** OBS may have been open before the app, and have read its settings long ago. */
  let mayBeOlder = true;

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

  const wish = () => asked.wish ?? wishOf(inForce());
  const now = (): Feeding => ({
    ...told,
    wish: wish(),
    copies: copies(),
    isConnected: obs.isConnected(),
    isElsewhere: obs.elsewhere() !== '',
    canRun: canRun(),
    server,
    plainServer,
    otherServers,
  });

  async function look() {
    const [service, profiles, isStreaming, isEnhanced, output] = await Promise.all([
      obs.request('GetStreamServiceSettings'),
      // An OBS that names none has one.
      obs.request('GetProfileList').catch(() => null),
      obs.isStreaming(),
      enhanced.isOn(),
      readOutputKind(obs),
    ]);
    const profile = toText(profiles?.currentProfileName);
    const seen: ObsNow = {
      streamServiceType: toText(service.streamServiceType),
      streamServiceSettings: membersOf(service.streamServiceSettings),
      profile,
      otherProfiles: itemsOf(profiles?.profiles)
        .map(toText)
        .filter(name => name !== profile),
      isStreaming,
      isEnhanced,
      ...output,
    };
    const before = now();
    told = { ...told, obs: seen };
    const after = now();
    const [copyBefore, copyAfter] = [ownCopy(before), ownCopy(after)];
    const isAnother = copyBefore?.profile !== copyAfter?.profile || copyBefore?.ourKey !== copyAfter?.ourKey;
    // What lets a copy be dropped, where OBS has settings of its own, lets nobody have it.
    const isLentSince = isOurs(after) && !isOurs(before);
    if (isAnother || isLentSince) told.isProven = null;
    if (knowsKey(after)) told.isProven = true;
    if (ownCopy(now())?.isHeeded) told.heeds ??= true;
  }

  /** Whatever else answers in OBS's place can't write into the streamer's files. */
  async function provesItself() {
    const feeding = now();
    const { profile, streamServiceType, streamServiceSettings } = feeding.obs!;
    if (!isOurs(feeding)) {
      const copy = ownCopy(feeding)!;
      return (await obs.keepsStreamKey(copy.profile || profile, copy.ourKey || OLDER_KEY)) === false;
    }
    const key = newKey();
    await set({ streamServiceType, streamServiceSettings: { ...streamServiceSettings, key } });
    const isKept = await obs.keepsStreamKey(profile, key);
    await set({ streamServiceType, streamServiceSettings });
    return isKept === true;
  }
  const set = (service: StreamService) => obs.request('SetStreamServiceSettings', { ...service });

  async function tick(isOn: boolean) {
    const { profile } = told.obs!;
    const heeds = isHeeded(now());
    const note = (fields: Partial<Copy>) => {
      const feeding = now();
      const copy = ownCopy(feeding);
      if (copy) keep(feeding.copies.map(one => (one === copy ? { ...one, ...fields } : one)));
    };
    if (!isOn) note({ isEnhanced: true, isHeeded: heeds });
    const isRead = await enhanced.turn(isOn, profile);
    told.heeds = isRead ? null : heeds;
    if (isRead) note({ isHeeded: false });
  }

  async function take(step: Exclude<Step, { type: 'rest' }>) {
    switch (step.type) {
      case 'prove':
        told.isProven = await provesItself();
        break;
      case 'tick':
        await tick(step.isOn);
        break;
      case 'keep':
        keep(step.copies);
        // It has shown itself for the copy that is gone.
        told.isProven = null;
        break;
      case 'set':
        if (step.copies && !keep(step.copies)) {
          throw new Error(msg("OBS's own stream settings couldn't be saved, so OBS stays as it is."));
        }
        await set(step.service);
        console.log(
          step.service.streamServiceSettings.server === server
            ? '[relay] OBS stream output now goes to the relay (previous settings saved)'
            : '[relay] OBS stream settings restored',
        );
        break;
    }
  }

  /** Answers whether OBS does as was wished last. */
  async function follow() {
    outcome = { doneFor: null, note: '' };
    for (let steps = 0; steps < MOST_STEPS; steps++) {
      const isRelayOff = wish() !== 'relay' && copies().length === 0;
      if (obs.isConnected()) await (isRelayOff ? look().catch(() => {}) : look());
      // The media server has taken its time to start, and the link would be there.
      else if (wish() === 'relay') mayBeOlder = false;
      const feeding = now();
      const step = nextStep(feeding, newKey());
      if (step.type === 'rest') {
        outcome = { doneFor: step.isDone ? feeding.wish : null, note: step.note };
        return step.isDone;
      }
      await take(step);
    }
    return false;
  }
  /** A failure becomes the note. */
  const followNoted = () =>
    inTurn(follow).catch(error => {
      outcome = { doneFor: null, note: messageOf(error) };
    });

  function ask(next: Wish) {
    asked = { settings: wishOf(inForce()), wish: next };
    return file.saveNow();
  }
  /** On the streamer's word: fails with why it can't be. */
  async function switchNow(next: Wish) {
    await ask(next);
    const isDone = await inTurn(follow).finally(deps.onSwitched);
    if (!isDone) throw new Error(outcome.note);
  }

  /** Null while OBS hasn't told. The service that is named beside our address gets nothing. */
  function target(): ObsTarget | null {
    const feeding = now();
    const goesTo = feeding.obs && targetIn(feeding.obs);
    return goesTo && isOnThisPc(feeding) ? { ...goesTo, service: '' } : goesTo;
  }
  /** The open profile streamed to Twitch, before it was pointed here. */
  function usedTwitch() {
    const copy = ownCopy(now());
    return copy !== undefined && isTwitchTarget(targetIn(copy));
  }

  /** The plugin sends a copy beside OBS's own stream to Twitch. With OBS set to another platform, it doesn't. */
  function mode() {
    const { obsMode } = inForce();
    const goesTo = target();
    const isElsewhere = goesTo !== null && !(isOurs(now()) ? usedTwitch() : isTwitchTarget(goesTo));
    return obsMode === 'plugin' && hasPlugin() && isElsewhere ? 'manual' : obsMode;
  }

  /** The platforms whose viewers get OBS's own stream, whatever the relay does. */
  function direct() {
    if (inForce().ingestApp !== 'obs' || isOurs(now())) return [];
    const goesTo = target();
    // The plugin's copy is made beside OBS's own stream to Twitch.
    if (!goesTo) return mode() === 'plugin' ? ['twitch'] : [];
    return [platformOfTarget(goesTo, store.relay.destinations)].filter(id => id !== null);
  }

  return {
    mode,
    direct,
    target,
    usedTwitch,
    isPointed: () => isPointed(now()),
    note: () => t(outcome.note),
    /** OBS must be opened anew first, which the note says. */
    isStuck: () => outcome.note === REOPEN,
    /** It has to be opened anew as well, but streams. */
    lacksEnhanced: () => outcome.note === REOPEN_TO_GET_BACK,
    readTarget: () => inTurn(look),
    /** OBS was started, or has opened a profile: it has read all that is set. */
    noteOpened() {
      if (obs.elsewhere()) return;
      told = { ...told, heeds: null, isProven: null };
      const list = copies();
      if (!mayBeOlder && list.some(one => one.isHeeded)) keep(list.map(one => ({ ...one, isHeeded: false })));
      mayBeOlder = false;
    },

    /** After a save of the settings. One that has nothing to do with OBS's stream leaves OBS alone. */
    async settingsSaved() {
      const wished = wishOf(inForce());
      if (wished !== asked.settings || !asked.wish) await ask(wished);
      if (outcome.doneFor !== wish()) await followNoted();
    },
    /** OBS is there, has another profile open, or has stopped streaming: what had to wait is done now. */
    catchUp: followNoted,

    pointNow: () => switchNow('relay'),
    restoreNow: () => switchNow('own'),
  };
}
export type ObsFeeder = ReturnType<typeof createObsFeeder>;
