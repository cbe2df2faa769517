import { appendFileSync, writeFileSync } from 'node:fs';
import { KIND } from './rtmp/chunks.ts';
import { flvHeader, flvTag } from './rtmp/flv.ts';
import { type Client, startIntake } from './rtmp/intake.ts';
import { SELF_SIGNED } from './rtmp/selfSigned.ts';

/** A platform that takes streams in, over RTMP or RTMPS. `recording`: where it keeps all that it is sent. */
export async function startPlatform({ secure = false, recording = '' } = {}) {
  const state = {
    /** The streamer's key. Any other one is refused. */
    key: 'good-key',
    refusal: 'Invalid stream key.',
    /** "hangs up" on whoever wants to publish, or is "stuck": lets them in and takes nothing. */
    mood: 'well' as 'well' | 'hangs up' | 'stuck',
  };
  const publishers = new Map<Client, { video: number; audio: number }>();
  const seen = { tries: 0, started: 0 };

  if (recording) writeFileSync(recording, flvHeader());
  const intake = await startIntake({
    ...(secure && { tls: SELF_SIGNED }),
    admit(publisher) {
      seen.tries++;
      if (state.mood === 'hangs up') return 'hang up';
      if (publisher.name !== state.key) return { refuse: state.refusal };
      seen.started++;
      publishers.set(publisher, { video: 0, audio: 0 });
      if (state.mood === 'stuck') publisher.socket.pause();
      return true;
    },
    onMedia(publisher, message) {
      const { type, body } = message;
      if (recording) appendFileSync(recording, flvTag(message));
      const taken = publishers.get(publisher);
      if (!taken) return;
      if (type === KIND.video) taken.video += body.length;
      if (type === KIND.audio) taken.audio += body.length;
    },
    onGone: publisher => publishers.delete(publisher),
  });

  const server = `${secure ? 'rtmps' : 'rtmp'}://127.0.0.1:${intake.port}/app`;
  return {
    services: {},
    hint: `A platform: server ${server}, key ${state.key}`,
    server,
    state,
    seen,
    /** Picture and sound are arriving. */
    isLive: () => [...publishers.values()].some(({ video, audio }) => video > 0 && audio > 0),
    bytes: () => [...publishers.values()].reduce((sum, { video, audio }) => sum + video + audio, 0),
    /** The lines break. */
    drop() {
      for (const { socket } of publishers.keys()) socket.destroy();
    },
    stop: intake.stop,
  };
}
export type PlatformStandIn = Awaited<ReturnType<typeof startPlatform>>;
