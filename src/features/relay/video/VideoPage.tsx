/*
 * Builds the page for streaming recorded videos. `VideoPage` decides by the relay's state whether
 * to show a blocker, a loading text, an update hint or the full content. `Content` then ties the
 * hooks together: the ticked videos of the library go into the check, and the check, the uploads
 * and the chosen options go into `useGoLive`, whose result the last step gets. One `relay` object
 * is passed down through all of it, so the parts share its busy state.
 */
import '../relay.css';
import './video.css';
import { useState } from 'react';
import type { FullRelayStatus, SimulcastAbilities } from '#shared/contract/relay.ts';
import type { VideoStatus } from '#shared/contract/video.ts';
import { membersOf } from '#shared/settings/rules.ts';
import { MutedText, Notice, SectionCard, SwitchRow } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { windowMemory } from '../../../services/stored.ts';
import { CloudBlocker } from '../cloud/CloudBlocker.tsx';
import { WhereCard } from '../cloud/WhereCard.tsx';
import { OfflineBanner } from '../OfflineBanner.tsx';
import { ReadinessCard } from '../ReadinessCard.tsx';
import { type RelayState, useRelay } from '../state/useRelay.ts';
import { senderWords } from '../wording/refusal.ts';
import { GoLiveStep } from './GoLiveStep.tsx';
import { LibraryCard } from './LibraryCard.tsx';
import { ComingUp, NowPlaying } from './NowPlaying.tsx';
import { Schedules } from './Schedules.tsx';
import { Step } from './Step.tsx';
import { useGoLive, VIDEO_PAGE } from './useGoLive.ts';
import { useLibrary } from './useLibrary.ts';
import { useUploads } from './useUploads.ts';
import { useVideoCheck } from './useVideoCheck.ts';

/**
 * What was chosen, and not what can take effect now: `Content` narrows it before it goes to
 * `useGoLive`.
 */
interface Wish {
  loop: boolean;
  shuffle: boolean;
  tagTitle: boolean;
}

/** Chosen once, and still chosen after a look at another page. */
function useWish() {
  // What was kept is spread last and wins over the defaults, while a member it lacks keeps its
  // default: `{ loop: true }` gives loop on, shuffle off and the title tag on. As a function, it
  // reads the memory only when the component mounts.
  const [wish, setWish] = useState<Wish>(() => ({
    loop: false,
    shuffle: false,
    tagTitle: true,
    ...membersOf(windowMemory.recallJson('sendaro.video.wish')),
  }));
  // Takes the whole wish, since it replaces both the state and the kept copy. Callers spread the
  // old one in first; a change with one member alone would drop the other two.
  function change(next: Wish) {
    setWish(next);
    windowMemory.keepJson('sendaro.video.wish', next);
  }
  return [wish, change] as const;
}

interface HowProps {
  wish: Wish;
  onChange: (wish: Wish) => void;
  canShuffle: boolean;
  can: Pick<SimulcastAbilities, 'runAlone' | 'tagTitles'>;
}

/**
 * Shuffle shows as off while it can't be used, but `wish.shuffle` isn't changed by that. Someone
 * who chose it and then unticks down to one video finds it on again after ticking a second. The
 * title switch is drawn only where `can.tagTitles` is set.
 */
function HowItPlays({ wish, onChange, canShuffle, can }: HowProps) {
  return (
    <Step number={2} title={t('How it plays')}>
      <SwitchRow
        label={t('Loop')}
        hintInline={
          can.runAlone
            ? t('Starts again from the first video, and keeps going until you end it.')
            : t('Starts again from the first video, and keeps going until you end it or close the app.')
        }
        checked={wish.loop}
        onChange={loop => onChange({ ...wish, loop })}
      />
      <SwitchRow
        label={t('Shuffle')}
        hintInline={
          canShuffle
            ? t('Plays the videos in a random order. On a loop, every round is a new order.')
            : t('Tick two or more videos to shuffle them.')
        }
        checked={wish.shuffle && canShuffle}
        disabled={!canShuffle}
        onChange={shuffle => onChange({ ...wish, shuffle })}
      />
      {can.tagTitles && (
        <SwitchRow
          label={t("Say it's pre-recorded in the title")}
          hintInline={t(
            'Adds [Pre-recorded] (Twitch: [Rerun]) to your Twitch, YouTube and Kick titles, and puts them back when it ends.',
          )}
          checked={wish.tagTitle}
          onChange={tagTitle => onChange({ ...wish, tagTitle })}
        />
      )}
      <p className="sd-hint">
        {t(
          "Chat and alert overlays are added in OBS, so they aren't on a video stream. Your chat bot still runs.",
        )}
      </p>
    </Step>
  );
}

/**
 * Fixed choices that `CloudBlocker` gets as its sample. `onChange` does nothing, so the switches
 * stay as drawn and the kept wish isn't touched.
 */
const SampleChoices = () => (
  <HowItPlays
    wish={{ loop: true, shuffle: false, tagTitle: true }}
    canShuffle
    can={{ runAlone: true, tagTitles: true }}
    onChange={() => {}}
  />
);

interface ContentProps {
  relay: RelayState;
  status: FullRelayStatus;
  video: VideoStatus;
}

/**
 * Mounted only once `status.video` is there, so its hooks can count on a video status. Its key in
 * `VideoPage` follows `isCloud`: a change between the cloud and this PC mounts it afresh, and
 * state held in its hooks doesn't carry over. While a video plays, the options and the readiness
 * card are hidden, but the library and the last step stay.
 */
function Content({ relay, status, video }: ContentProps) {
  const { isBusy } = relay;
  const { can } = status;
  const { playing, lastEnd } = video;
  const library = useLibrary(relay, video);
  const uploads = useUploads(relay);
  const [wish, setWish] = useWish();
  const { ticked } = library;
  // Counts the ticked videos, ready or not; with one or none there is no order to shuffle.
  const canShuffle = ticked.length > 1;
  // The list of ids is a new array at each render, so a change in it can't be told by comparing
  // references.
  const check = useVideoCheck(
    status,
    ticked.map(({ id }) => id),
    wish.loop,
  );
  // A failed check goes in as null, so a value that is left beside an error isn't used. An upload
  // that ended in an error no longer counts as uploading. Shuffle and the title tag are cut to
  // what is possible now: a chosen shuffle with one ticked video goes in as false.
  const live = useGoLive({
    relay,
    video,
    ticked,
    isUploading: uploads.uploads.some(({ error }) => !error),
    check: check.error ? null : check.value,
    wish: { loop: wish.loop, shuffle: wish.shuffle && canShuffle, tagTitle: can.tagTitles && wish.tagTitle },
  });
  return (
    <>
      {playing && <NowPlaying relay={relay} video={video} />}
      {video.starting && !playing && <ComingUp relay={relay} />}
      <Schedules relay={relay} video={video} />
      {lastEnd?.why === 'failed' && !playing && (
        <Notice tone="danger" className="relay-wide">
          {t('The last video stream stopped: {error}', { error: lastEnd.error })}
        </Notice>
      )}
      <LibraryCard relay={relay} video={video} library={library} uploads={uploads} />
      {!playing && (
        <>
          <HowItPlays wish={wish} onChange={setWish} canShuffle={canShuffle} can={can} />
          <ReadinessCard
            check={check.error ? null : check.value}
            isChecking={check.isAsking || (!check.value && !check.error)}
            error={check.error?.message ?? ''}
            onRecheck={check.ask}
            isBusy={isBusy}
            sender={senderWords(status).who}
            onAction={() => relay.setRelay({ enabled: true })}
            canAct={action => action === 'enable'}
            onNoPlatform={{
              label: t('Open Platforms'),
              detail: t('Add one in Platforms and turn it on.'),
              onClick: () => openTab('sendaroRelay'),
            }}
          />
        </>
      )}
      <GoLiveStep
        live={live}
        ticked={ticked}
        isPlaying={playing}
        runsAlone={can.runAlone}
        isBusy={isBusy}
        loops={wish.loop}
      />
    </>
  );
}

/** Streams recorded videos to every platform, in place of the streaming program. */
export default function VideoPage() {
  const relay = useRelay();
  // `stands` is tested before `status`: when the relay isn't ready the blocker shows, whatever the
  // status holds. Once it is ready, a missing status means loading, and a status without `video`
  // means a relay that doesn't offer this yet. The schedules left on this PC sit outside that
  // choice, so they can still be cancelled while the cloud is blocked.
  const { stands, status, isCloud } = relay;
  return (
    <div className="video" id={VIDEO_PAGE}>
      {stands === 'ready' && <OfflineBanner relay={relay} />}
      {isCloud && status?.videoHere && <Schedules relay={relay} video={status.videoHere} isLeft />}
      {stands !== 'ready' ? (
        <>
          <WhereCard relay={relay} />
          <CloudBlocker relay={relay} page="video" sample={<SampleChoices />} />
        </>
      ) : !status ? (
        <MutedText>{t('Loading…')}</MutedText>
      ) : status.video ? (
        <Content key={String(isCloud)} relay={relay} status={status} video={status.video} />
      ) : (
        <SectionCard
          title={t('Stream a video')}
          hintInline={
            isCloud
              ? t("Sendaro Cloud doesn't have this yet. It arrives with the next server update.")
              : t('Restart the app to finish updating it, then come back here.')
          }
        />
      )}
    </div>
  );
}
