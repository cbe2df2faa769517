import { messageOf } from '../../../lib/messageOf.ts';
import type { YoutubeCalls } from './calls.ts';
import type { Memory } from './memory.ts';

/** Ends what this app made on YouTube, once the stream is over. What the streamer made is the streamer's. */
export async function endBroadcasts(memory: Memory, connect: () => Promise<YoutubeCalls | null>) {
  const own = [...memory.started].filter(([, { created }]) => created);
  if (own.length === 0) return;
  const youtube = await connect();
  const say = (id: string, what: string) => console.log(`[relay] YouTube broadcast ${id}${what}`);
  if (!youtube) return say(own.map(([id]) => id).join(', '), ' not ended: no YouTube sign-in');

  await Promise.all(
    own.map(async ([id, { wasLive }]) => {
      if (!wasLive) {
        const lifeCycle = await youtube.lifeCycleOf(id).catch(() => 'live');
        if (['', 'complete', 'revoked'].includes(lifeCycle)) {
          memory.ours.delete(id);
          return say(id, ' is over already');
        }
        if (!['live', 'liveStarting', 'testing'].includes(lifeCycle)) {
          return say(id, ': never went live, kept for the next stream');
        }
      }
      try {
        await youtube.turn(id, 'complete');
        memory.ours.delete(id);
        say(id, ': ended');
      } catch (error) {
        say(id, ` didn't end: ${messageOf(error)}`);
      }
    }),
  );
}
