import type { Translate } from '#shared/platforms/capabilities.ts';
import { soundValues, USUAL_OUTPUT } from '#shared/relay/output.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import type { FeedProtection, Refusal } from '../../../connectors/mediaMtx/index.ts';

/** Whoever was turned away comes again and again. */
const STUBBORN_MS = 10_000;

interface Deps {
  /** What streams into the relay, as sentences name it. */
  sourceName: () => string;
  /** The sound of what stands in for the stream. */
  sound: () => FeedProtection['audio'] | undefined;
  t: Translate;
}

/** What the media server turned away, since it doesn't fit the picture that stands in for the stream. */
export function createMisfits({ sourceName, sound, t }: Deps) {
  /** Why the stand-in is set aside: a stream could not begin because of it. */
  let suspended: { sentence: string; misfit: Refusal['misfit'] } | null = null;
  /** Why one that runs can't be gone on with. */
  let keptOut: { sentence: string; reason: string } | null = null;
  let lastAt = Number.NEGATIVE_INFINITY;
  /** As sentences begin with it. */
  const sender = () => capitalize(sourceName());

  return {
    isSuspended: () => suspended !== null,
    isKeptOut: () => keptOut !== null,
    isStubborn: () => performance.now() - lastAt < STUBBORN_MS,

    /** From a stream that is held. Answers what to set back, and whether the streamer knows it already. */
    keepOut({ reason, misfit }: Refusal) {
      lastAt = performance.now();
      const values = { value: sender(), ...soundValues(sound() ?? USUAL_OUTPUT) };
      const sentence =
        misfit === 'video'
          ? t(
              "{value} is back with another video format, so it can't rejoin your stream. Set its video encoder back to H.264 and start its stream again.",
              values,
            )
          : t(
              "{value} is back with other sound settings, so it can't rejoin your stream. Set its sound back to AAC, {khz} kHz and {loudspeakers}, and start its stream again.",
              values,
            );
      const isNews = keptOut?.reason !== reason;
      keptOut = { sentence, reason };
      return { sentence, isNews };
    },
    /** It is back, or its stream is over. */
    letIn() {
      keptOut = null;
    },

    /** To let a new stream begin. */
    suspend({ reason, misfit }: Refusal) {
      lastAt = performance.now();
      const value = sender();
      const sentence =
        misfit === 'audio'
          ? t(
              "{value}'s audio setup didn't match the backup clip, so disconnect protection is off until its settings change.",
              { value },
            )
          : t(
              "{value}'s video format didn't match the backup clip (it needs H.264), so disconnect protection is off until its settings change.",
              { value },
            );
      suspended = { sentence, misfit };
      console.log(`[relay] turned away (${reason}); letting it in without disconnect protection`);
    },
    resume() {
      suspended = null;
    },

    status: () => ({
      keptOut: keptOut?.sentence ?? null,
      protectionSuspended: suspended?.sentence ?? null,
      protectionMisfit: suspended?.misfit ?? null,
    }),
  };
}
