/*
 * Shows the clip that viewers get while the stream is away, the progress of its replacement, the
 * clip library and the template maker. Everything is derived on each render from the relay's
 * status and upload and from useClipInUse, which knows the choice under way. A choice in the
 * library goes through inUse.use, and its outcome comes back through onSettled to be marked on the
 * clip. The central question is whether a running conversion re-makes the current clip or brings a
 * new one, as this decides which part tells the progress.
 */
import { sentences } from '#shared/sentences.ts';
import './protection.css';
import { Suspense } from 'react';
import type { BrbStatus } from '#shared/contract/brbClips.ts';
import { SectionCard } from '../../../components/controls/index.ts';
import { Collapse, LogoMark } from '../../../components/motion/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { APP_BASE } from '../../../services/address.ts';
import { onDemand } from '../../../services/onDemand.ts';
import { ProgressBar } from '../ProgressBar.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { ClipLibrary } from './ClipLibrary.tsx';
import { ClipThumb } from './ClipThumb.tsx';
import { shelfClipInUse } from './clipInUse.ts';
import { type OnSettled, useClipInUse } from './useClipInUse.ts';
import { useClips } from './useClips.ts';
import { brbBlockedReason } from './whyNoClip.ts';

/**
 * The maker's code is fetched apart from this card, and the Suspense around it covers the wait.
 */
const loadMaker = onDemand('BRB templates', () => import('../brb/BrbTemplates.tsx'));

/**
 * Takes a share from 0 to 1: 0.426 becomes 43.
 */
const percent = (progress: number) => Math.round(progress * 100);

/** Two clips may share a name: the browser must not show the old one again. */
const previewAddress = ({ at, name, made }: BrbStatus, isCloud: boolean) => {
  // Goes into the address so that a new clip gets a new one, past the browser's cache. Without a
  // time it is built from the name and size, such as "intro-1920x1080".
  const version = at || `${name}-${made?.width}x${made?.height}`;
  return `${APP_BASE}/api/relay/brb/${isCloud ? 'preview' : 'file'}?v=${encodeURIComponent(version)}`;
};

const madeFor = ({ width, height, fps }: NonNullable<BrbStatus['made']>) =>
  t('{width} × {height} at {fps} fps', { width, height, fps });

/** When viewers get the clip that is chosen: a stream that runs keeps the one it began with. */
const shownText = ({ isNext }: BrbStatus) => (isNext ? t('From your next stream') : t('Showing now'));

interface Line {
  text: string;
  /**
   * Also decides how the line is announced: "danger" as an alert, the others as a status.
   */
  tone: 'muted' | 'warning' | 'danger';
}

/**
 * Null stands for no failure, also when there is no job at all.
 */
const failureOf = ({ job }: BrbStatus) => (job?.state === 'error' ? job.error : null);

/** Why the last file that was picked isn't the one that viewers get. */
function refusalLine({ upload }: RelayState, brb: BrbStatus): Line | null {
  // A failed upload comes first: that file never became a job, so the job's state may belong to an
  // earlier pick.
  if (upload?.state === 'error') return { text: upload.error, tone: 'danger' };
  const failure = failureOf(brb);
  if (failure === null) return null;
  // With no usable clip the failure itself is told. With one in place, viewers still have
  // something to see, and a milder warning is enough.
  if (!brb.ready) return { text: failure, tone: 'danger' };
  // One that doesn't fit OBS any more isn't shown either.
  return brb.stale
    ? null
    : { text: t("Your last pick couldn't be used, so this one is still showing."), tone: 'warning' };
}

/** How the clip that viewers get stands. */
function clipLine(brb: BrbStatus, isRemade: boolean, source: string): Line | null {
  // isRemade already implies a converting job. Asking for the state again lets TypeScript know
  // that progress exists.
  if (isRemade && brb.job?.state === 'converting') {
    const pct = percent(brb.job.progress);
    return { text: t('Updating it to match {source}… {pct}%', { source, pct }), tone: 'warning' };
  }
  if (!brb.ready || !brb.made) return null;
  if (!brb.stale) return { text: t('Made for {what}.', { what: madeFor(brb.made) }), tone: 'muted' };
  // Promises a re-make only if the source file was kept and the last job didn't fail; otherwise
  // the streamer has to pick the clip again.
  return brb.sourceKept && failureOf(brb) === null
    ? { text: t('Being re-made to match {source}.', { source }), tone: 'muted' }
    : { text: t('Made for other settings than {source}. Pick it again.', { source }), tone: 'warning' };
}

interface NowProps {
  relay: RelayState;
  brb: BrbStatus;
  /**
   * Each line keeps its place, with null where there is nothing to say. That is why the index can
   * serve as the key.
   */
  lines: readonly (Line | null)[];
}

function ShowingNow({ relay, brb, lines }: NowProps) {
  const blocked = brbBlockedReason(relay, false);
  return (
    <div className="brb-now">
      <ClipThumb address={brb.ready ? previewAddress(brb, relay.isCloud) : ''} plays />
      <div>
        <span className="sd-hint">{shownText(brb)}</span>
        <b>{brb.ready ? brb.name : t('A plain screen (no clip picked)')}</b>
        {lines.map(
          (line, index) =>
            line && (
              <span
                key={index}
                className="relay-tone"
                data-tone={line.tone}
                role={line.tone === 'danger' ? 'alert' : 'status'}
              >
                {line.text}
              </span>
            ),
        )}
      </div>
      {brb.ready && (
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          disabled={blocked !== ''}
          title={blocked || t('Show a plain screen instead of your clip')}
          onClick={relay.clearClip}
        >
          {t('Use a plain screen')}
        </button>
      )}
    </div>
  );
}

/** The next clip on its way: viewers keep the old one until then. */
function Switching({ relay, brb, name }: Omit<NowProps, 'lines'> & { name: string }) {
  const { upload } = relay;
  const isSending = upload?.state === 'uploading';
  // The two stages count separately: the bar runs through the sending, then starts over for the
  // conversion. In any other state it stands at 0.
  const progress = isSending ? upload.progress : brb.job?.state === 'converting' ? brb.job.progress : 0;
  const pct = percent(progress);
  const text = isSending ? t('Sending… {pct}%', { pct }) : t('Getting it ready… {pct}%', { pct });
  return (
    <div className="sd-well sd-list">
      <div className="relay-between">
        <span className="relay-busy">
          <LogoMark size={14} />
          <span>{fillSlot(t('Switching to {x}'), <b>{name || t('Your new clip')}</b>)}</span>
        </span>
        <span className="sd-hint">{text}</span>
      </div>
      <ProgressBar value={progress} label={t('Your new clip')} />
      <p className="sd-hint">
        {brb.ready
          ? t("Viewers keep seeing {name} until it's ready.", { name: brb.name })
          : t("It's used as soon as it's ready.")}
      </p>
    </div>
  );
}

/** What viewers see while the stream is gone, and all that can take its place. */
export function BrbScreenCard({ relay }: { relay: RelayState }) {
  const { isCloud, status, upload } = relay;
  // The arrow function is needed: onSettled is a const defined further down, and naming it here
  // directly would throw. The order can't simply be turned round, because onSettled needs library,
  // and library needs inUse.use.
  const inUse = useClipInUse(relay, (of, error) => onSettled(of, error));
  const library = useClips(inUse.use);
  const onSettled: OnSettled = (of, error) => {
    // Only choices from the library carry this prefix; "clip:42" marks the clip with the id "42".
    // Others have no clip on the shelf to mark.
    if (!of.startsWith('clip:')) return;
    void library.mark(of.slice('clip:'.length), error);
  };
  const brb = status?.brb;
  // Must stay below the hooks, which React needs to run in the same order on every render.
  if (!brb) return null;

  // A limit of 0 turns the sentence about file size off.
  const { clipMb } = status.can;
  const source = isCloud ? t('your stream') : t("OBS's output");
  const blocked = brbBlockedReason(relay);
  const job = brb.job?.state === 'converting' ? brb.job : null;
  // Counts as a re-make only if a clip is in place, no other has been chosen and the job's name is
  // missing or the same. With "intro" showing, a job for "intro" is a re-make, and one for "outro"
  // a switch.
  const isRemade = job !== null && brb.ready && !inUse.next && (!job.name || job.name === brb.name);
  // An upload is always a switch. A re-make isn't, as its progress already stands in the line
  // beside the current clip.
  const isSwitching = upload?.state === 'uploading' || (job !== null && !isRemade);
  const Maker = loadMaker();
  return (
    <SectionCard
      title={t('Your BRB screen')}
      hintInline={sentences([
        t(
          "What viewers see while OBS is away. Use your own video or image, or make one from a template. It's converted to match {source} so the platforms switch over smoothly.",
          { source },
        ),
        clipMb > 0 && t('Sendaro Cloud takes files up to {mb} MB.', { mb: clipMb }),
      ])}
    >
      <ShowingNow
        relay={relay}
        brb={brb}
        lines={[clipLine(brb, isRemade, source), refusalLine(relay, brb)]}
      />
      <Collapse show={isSwitching}>
        <Switching relay={relay} brb={brb} name={inUse.next || job?.name || ''} />
      </Collapse>
      <ClipLibrary
        library={library}
        shown={shownText(brb)}
        current={shelfClipInUse(library.clips ?? [], inUse.origin, brb)}
        blocked={blocked}
      />
      <h3 className="relay-part">{t('Or make one from a template')}</h3>
      <Suspense fallback={<p className="sd-hint">{t('Loading…')}</p>}>
        <Maker inUse={inUse} brb={brb} blocked={blocked} />
      </Suspense>
    </SectionCard>
  );
}
