/*
 * Draws the card for the stream that runs, and the one for a stream whose videos are still being
 * made ready. The figures come from the player's status at the moment of rendering, and what comes
 * next is worked out by `nextVideo`. Skip, End and Cancel only send a request through `relay.act`;
 * nothing here changes the status itself.
 */
import { Play, SkipForward } from 'lucide-react';
import { clockTime } from '#shared/clockTime.ts';
import type { VideoStatus } from '#shared/contract/video.ts';
import { ConfirmButton } from '../../../components/controls/index.ts';
import { LogoMark } from '../../../components/motion/index.ts';
import { formatDateTime, t } from '../../../i18n/index.ts';
import { ProgressBar } from '../ProgressBar.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { nextVideo } from './playlist.ts';

/**
 * Functions and not plain strings, so `t` runs at each render and not once when the module loads.
 */
const STATES = {
  restarting: () => t('Restarting the video after a hiccup…'),
  starting: () => t('Starting…'),
  playing: () => t('Live'),
};

/**
 * `Object.hasOwn` keeps an inherited name such as `toString` from passing as a state. A state that
 * isn't in the table reads as Live. The cast is there for the type checker alone, as the entries
 * share one signature.
 */
const wordOf = (state: string) => (Object.hasOwn(STATES, state) ? STATES[state as 'playing']() : t('Live'));

const EndButton = ({ relay }: { relay: RelayState }) => (
  <ConfirmButton
    className="ui-btn-danger ui-btn-sm"
    confirmContent={t('End the stream?')}
    confirmTitle={t('Click again to end the stream')}
    disabled={relay.isBusy}
    onConfirm={() => relay.act('POST /api/relay/video/stop', { failMessage: t("The stream didn't end") })}
  >
    {t('End stream')}
  </ConfirmButton>
);

/** What streams in place of the streaming program right now. */
export function NowPlaying({ relay, video }: { relay: RelayState; video: VideoStatus }) {
  const { player, stopAt } = video;
  if (!player) return null;
  const { state, item, queue, next, index, loop, shuffle, startedAt, positionS } = player;
  const length = item?.seconds ?? 0;
  // Capped, because a position past the known length would give the bar a share above 1: 130 s of
  // a 120 s video counts as 120. Without an item the length is 0, and the bar then gets 0 in place
  // of a division by zero.
  const position = Math.min(positionS, length);
  const after = nextVideo(player);
  // What doesn't apply is false or null here and is filtered out before the join. `index` counts
  // from 0, so index 1 in a queue of three reads as video 2 of 3. The live time is taken from the
  // clock at render, so it moves on when this renders again.
  const parts = [
    `${clockTime(position * 1000)} / ${clockTime(length * 1000)}`,
    queue.length > 1 && t('Video {n} of {total}', { n: index + 1, total: queue.length }),
    loop && t('On a loop'),
    shuffle && t('Shuffled'),
    startedAt > 0 && t('Live for {time}', { time: clockTime(Date.now() - startedAt) }),
    after && t('Next: {name}', { name: after.name }),
  ];
  return (
    <section className="ui-card sd-list">
      <div className="relay-between">
        <span className="relay-tone relay-busy" data-tone={state === 'playing' ? 'success' : 'warning'}>
          <Play size={13} aria-hidden="true" />
          {wordOf(state)}
        </span>
        <span className="sd-line">
          {(queue.length > 1 || next) && (
            <button
              type="button"
              className="ui-btn-secondary ui-btn-sm"
              title={t('Play the next video now (a second or two of gap)')}
              disabled={relay.isBusy}
              onClick={() => relay.act('POST /api/relay/video/skip', { failMessage: t("Skip didn't work") })}
            >
              <SkipForward size={13} aria-hidden="true" />
              {t('Skip')}
            </button>
          )}
          <EndButton relay={relay} />
        </span>
      </div>
      <h2 className="ui-section-title">{item?.name || t('Your video')}</h2>
      <ProgressBar value={length > 0 ? position / length : 0} label={item?.name || t('Your video')} />
      <p className="sd-hint">{parts.filter(Boolean).join(' · ')}</p>
      {stopAt > 0 && (
        <p className="sd-hint">
          {t('Ends at {when} (the end time you set).', { when: formatDateTime(stopAt) })}
        </p>
      )}
      {next && (
        <p className="relay-tone" data-tone="accent">
          {t('Your new playlist starts after this video.')}
        </p>
      )}
    </section>
  );
}

/** It was asked for, and its videos are made ready first. */
export const ComingUp = ({ relay }: { relay: RelayState }) => (
  <section className="ui-card relay-between">
    <span className="relay-busy" role="status">
      <LogoMark size={14} />
      {t('Getting your videos ready. The stream starts by itself.')}
    </span>
    <button
      type="button"
      className="ui-btn-secondary ui-btn-sm"
      onClick={() => relay.act('POST /api/relay/video/stop', { failMessage: t("The stream didn't end") })}
    >
      {t('Cancel')}
    </button>
  </section>
);
