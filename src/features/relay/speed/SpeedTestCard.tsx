/*
 * Runs a ping and then an upload measurement at the press of a button, and turns the result into a
 * bitrate for the stream. `useSpeedTest` holds everything in one `Results` object, whose `phase`
 * decides the button's text, whether it can be pressed, and which tiles are filled. Figures appear
 * as soon as they are known, but the advice waits for `done`. Leaving the page stops the upload at
 * its next progress report.
 */
import './speed.css';
import { Gauge } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { SectionCard } from '../../../components/controls/index.ts';
import { BusyIcon, Collapse, useLastShown } from '../../../components/motion/index.ts';
import { fillSlots } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { ProgressBar } from '../ProgressBar.tsx';
import { adviceNote, adviceText, bitrateAdvice, mbpsText, pingGrade, toCopies } from './advice.ts';
import { measurePing, measureUpload, type Ping, readNetwork } from './measure.ts';
import { ResultTile } from './ResultTile.tsx';

interface SpeedTestCardProps {
  title: string;
  intro: string;
  /** How many copies of the stream the upload carries. */
  copies?: number;
  /** Why it can't start. */
  disabledReason?: string;
  /** The streaming program, as the advice names it. */
  app?: string;
  /** After a test, asks which network it went over. */
  showNetwork?: boolean;
}

/**
 * All that one run has found so far. The fields are filled step by step, and those found before an
 * error stay on show.
 */
interface Results {
  phase: 'idle' | 'ping' | 'upload' | 'done' | 'error';
  ping: Ping | null;
  /**
   * Null until the first upload request has ended. From then on it changes with each request, and
   * last becomes the final speed.
   */
  mbps: number | null;
  /** Of the upload, from 0 to 1. */
  progress: number;
  error: string;
  /**
   * Empty until it is known, and also when the network can't be named; the line about it is then
   * left out.
   */
  network: string;
}
const NOTHING: Results = { phase: 'idle', ping: null, mbps: null, progress: 0, error: '', network: '' };

/** Of the whole test, before the upload begins. */
const PING_SHARE = 0.1;

function useSpeedTest(showNetwork: boolean) {
  const [results, setResults] = useState(NOTHING);
  // A ref, because the running test has to see the present value, not the one from the render that
  // started it.
  const isHere = useRef(true);
  useEffect(() => {
    // Set again here, since React's Strict Mode runs the cleanup once and then the effect again on
    // the same component; without it the ref would stay false.
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);
  // Merges into the latest results, so a step needs to name only what it changes. Once the card is
  // gone it does nothing.
  const add = (fields: Partial<Results>) => isHere.current && setResults(old => ({ ...old, ...fields }));

  // Has no guard against a second run of its own: the button is disabled during both measuring
  // phases.
  async function run() {
    // Starts from `NOTHING`, so no figure, error or network of an earlier run is left beside the
    // new ones.
    setResults({ ...NOTHING, phase: 'ping' });
    try {
      // The await ends before `add` is called, so the ping and the next phase arrive in one
      // update.
      add({ ping: await measurePing(), phase: 'upload' });
      const mbps = await measureUpload((progress, soFar) => {
        // Nobody waits for it any more, and the stream may need the line.
        if (!isHere.current) throw new Error('left');
        // The first request is a warm-up that isn't counted, so the speed reported after it is 0.
        add({ progress, mbps: soFar });
      });
      add({ mbps, phase: 'done' });
      // Comes after `done`, so the result doesn't wait for it. `readNetwork` answers "" when it
      // fails, and so can't turn a finished test into an error.
      if (showNetwork) add({ network: await readNetwork() });
    } catch (error) {
      // Also catches the error thrown on leaving, which `add` then drops.
      add({ error: (error as Error).message, phase: 'error' });
    }
  }
  return { ...results, run: () => void run() };
}

const buttonText = (phase: Results['phase']) =>
  phase === 'ping'
    ? t('Measuring ping…')
    : phase === 'upload'
      ? t('Measuring upload…')
      : phase === 'done'
        ? t('Run again')
        : t('Run test');

/**
 * A ping of 50 with a jitter of 10 reads "Good · ±10 ms"; a jitter of 0 leaves just the word.
 */
function pingNote({ ms, jitter }: Ping) {
  const { word, tone } = pingGrade(ms);
  return { text: jitter > 0 ? `${word} · ±${jitter} ${t('ms')}` : word, tone };
}

interface TilesProps extends Pick<Results, 'phase' | 'ping' | 'mbps'> {
  copies: number;
  app: string;
}

function Tiles({ phase, ping, mbps, copies, app }: TilesProps) {
  // Half a test would promise too much, or too little.
  const kbps = phase === 'done' && mbps !== null ? bitrateAdvice(mbps, copies) : null;
  return (
    <div className="speed-tiles">
      <ResultTile
        label={t('Ping')}
        value={ping ? String(ping.ms) : '…'}
        unit={t('ms')}
        note={ping && pingNote(ping)}
      />
      <ResultTile
        label={t('Upload')}
        value={mbps === null ? '…' : mbpsText(mbps)}
        unit={t('Mbps')}
        note={phase === 'upload' ? { text: t('Measuring…'), tone: 'muted' } : null}
      />
      <ResultTile
        label={
          copies > 1 ? t('{app} bitrate, at most (each copy)', { app }) : t('{app} bitrate, at most', { app })
        }
        value={kbps === null ? '…' : adviceText(kbps)}
        unit={t('kbps')}
        note={kbps === null ? null : adviceNote(kbps, copies)}
      />
    </div>
  );
}

/** What the upload carries, and which bitrate that leaves for the stream. */
export function SpeedTestCard({
  title,
  intro,
  copies,
  disabledReason = '',
  app = 'OBS',
  showNetwork = false,
}: SpeedTestCardProps) {
  const { phase, ping, mbps, progress, error, network, run } = useSpeedTest(showNetwork);
  // The bar starts at a tenth during the ping. Half of the upload puts it at 0.1 + 0.9 × 0.5 =
  // 0.55.
  const isBusy = phase === 'ping' || phase === 'upload';
  const shownError = useLastShown(error !== '', error);
  return (
    <SectionCard title={title} hintInline={intro}>
      {disabledReason && (
        <p className="relay-tone" data-tone="warning">
          {disabledReason}
        </p>
      )}
      <button
        type="button"
        className="ui-btn"
        disabled={isBusy || disabledReason !== ''}
        aria-busy={isBusy}
        title={disabledReason || undefined}
        onClick={run}
      >
        <BusyIcon icon={Gauge} size={16} busy={isBusy} />
        {buttonText(phase)}
      </button>
      {isBusy && <ProgressBar value={PING_SHARE + (1 - PING_SHARE) * progress} label={t('Speed test')} />}
      <Collapse show={error !== ''}>
        <p className="relay-tone" data-tone="danger" role="alert">
          {t('The test stopped: {error}', { error: shownError })}
        </p>
      </Collapse>
      {network && (
        <p className="sd-hint">
          {fillSlots(t('This test went over {network}.'), { network: <b>{network}</b> })}
        </p>
      )}
      {(ping || mbps !== null) && (
        <Tiles phase={phase} ping={ping} mbps={mbps} copies={toCopies(copies ?? 1)} app={app} />
      )}
    </SectionCard>
  );
}
