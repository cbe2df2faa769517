import { isBreakScene } from '#shared/breakScene.ts';
import { type Ingest, ingestSourceName } from '#shared/streamApps/index.ts';
import { isLive, isOnBreak, kindOf } from '../../catalog/index.ts';
import type { Handed } from '../handed.ts';
import { isSentByObs } from '../platformState.ts';
import type { ReadState } from '../state.ts';
import { ASK_AGAIN, done, type Press, type Pressed, refused } from './press.ts';

/** The stream itself, its breaks, and each platform that it goes out to. */
export function streamPresses({ stream, relay, obs, openAppPage, t }: Handed, state: ReadState) {
  const pointTo = (sending: Ingest | null | undefined) =>
    t('Use {who}', { who: ingestSourceName(sending ?? {}, t) });

  async function endStream({ now }: Pressed) {
    const sending = await state.relay();
    const { active, state: phase } = stream.getStatus();
    const isObs = active || phase === 'starting';
    const isVideo = sending?.ingestSource === 'video';
    if (isVideo) await relay.stopVideo();
    if (isObs) await stream.stop();
    if (isObs || isVideo) return done(t('Stream ended'));
    if (!isLive(now)) return done(t('Already ended'));
    if (kindOf(now) === 'paused' || sending?.ingestSource === 'phone') {
      await relay.end();
      return done(t('Stream ended'));
    }
    const isFed = Object.values(sending?.feeds ?? {}).some(({ online }) => online);
    if (isFed) return refused(pointTo(sending));
    // Only a platform says that it runs.
    return refused(now.obs?.connected ? t('Not from here') : t('Open OBS'));
  }

  const golive: Press = async pressed => {
    const { shown, now, confirmed } = pressed;
    // A second press ends the stream and never starts one, also when it ended by itself in between.
    if (confirmed) return endStream(pressed);
    if (isLive(shown) || isLive(now)) return ASK_AGAIN;
    if (kindOf(now) === 'test') {
      // Nobody sees it since no platform is on.
      if ((await state.relay())?.testHold === false) {
        openAppPage('sendaroRelay');
        return done(t('Check app'));
      }
      await relay.endTest();
      return done(t('Going live'));
    }
    const sending = await state.relay();
    if (sending?.ingestSource === 'phone') return refused(pointTo(sending));
    if (!now.obs?.connected) return refused(t('Open OBS'));
    // A private test that waits for a stream would keep this one from everybody.
    if (sending?.testHold) await relay.endTest();
    await stream.start();
    return done(t('Going live'));
  };

  async function endBreak({ now }: Pressed) {
    const { current = '', scenes = [] } = now.obs ?? {};
    const { beforeBreak } = state;
    const known = beforeBreak.scene();
    const before = scenes.includes(known) ? known : scenes.find(scene => !isBreakScene(scene));
    if (isBreakScene(current) && before) await obs.setScene(before);
    else if (kindOf(now) === 'paused') return refused(t('Stream lost'));
    const mic = beforeBreak.mutedMic();
    if (mic) await obs.setInputMute(mic, false);
    return done();
  }

  const brb: Press = async pressed => {
    const { shown, now } = pressed;
    if (!isLive(now)) return refused(t('When live'));
    if (!now.obs?.connected) return refused(t('Open OBS'));
    if (isOnBreak(shown)) return endBreak(pressed);
    const scene = now.obs.scenes?.find(isBreakScene);
    if (!scene) return refused(t('No BRB scene'));
    await obs.setScene(scene);
    const { mic } = now.obs;
    // One that stands in a scene leaves with it, and is back with it, whoever changes the scene.
    if (mic && !mic.muted && !mic.isInScene) {
      state.beforeBreak.muting(mic.name);
      await obs.setInputMute(mic.name, true);
    }
    return done();
  };

  const platform: Press = async ({ shown, now, settings, confirmed }) => {
    const id = settings.platform || 'twitch';
    const [was, is] = [shown, now].map(({ platforms }) => platforms?.find(one => one.platform === id));
    if (!is) return refused(t('Not added'));
    const sending = await state.relay();
    if (sending?.enabled === false) return refused(t('Sendaro off'));
    // The simulcast has no part in it, and its list ends nothing.
    if (sending?.destinations?.some(one => one.platform === id && isSentByObs(sending, one))) {
      return refused(pointTo(null));
    }
    // One that has dropped in between would come back by itself.
    if (confirmed && is.state === 'off') return done(t('Already off'));
    if (!confirmed && (was?.state === 'live' || is.state === 'live')) return ASK_AGAIN;
    if (!confirmed && is.state === 'needs') {
      openAppPage('sendaroRelay');
      return done(t('Check app'));
    }
    const enabled = !confirmed && !(was ?? is).on;
    for (const destination of sending?.destinations ?? []) {
      if (destination.platform === id && destination.enabled !== enabled) {
        await relay.enable(destination.id, enabled);
      }
    }
    return done();
  };

  const onlyShows: Press = () => done();
  return { golive, brb, platform, clock: onlyShows, health: onlyShows };
}
