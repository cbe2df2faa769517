/*
 * Edits the Talkmodachi voice and speaks a test line with it. The controls patch the one
 * talkmodachi setting. A test asks the app's server for a clip, then either plays it in this
 * window or leaves it to tellIfUnheard to speak up. A failure is turned into a Problem, kept in
 * state until the next test, and shown at the bottom with advice chosen by its status.
 */
import { useState } from 'react';
import { msg } from '#shared/msg.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isObject, own, toText } from '#shared/settings/rules.ts';
import { TALKMODACHI_LANGUAGES } from '#shared/speechCatalog.ts';
import { Field, Notice, SectionCard, SelectMenu, SwitchRow } from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { connectionErrorText } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { APP_BASE } from '../../../services/address.ts';
import { type ApiError, apiRequest } from '../../../services/api.ts';
import { tellIfUnheard } from '../obsSource.ts';
import { playTestAudio } from '../sink/testAudio.ts';
import { ServiceVolume, SourceNote } from './serviceSound.tsx';
import { TestLine } from './TestLine.tsx';

/**
 * Seen only as the placeholder of an empty URL box; nothing here writes it to the settings.
 */
const PUBLIC_HOST = 'https://talkmodachi.dylanpdx.io';
const PROJECT = 'github.com/dylanpdx/talkmodachi';

type Talkmodachi = Settings['talkmodachi'];
/**
 * These must be fields of the talkmodachi setting, since each slider reads voice[name] and writes
 * back under the same name.
 */
type Amount = 'pitch' | 'speed' | 'quality' | 'tone' | 'accent' | 'intonation';

/**
 * The sliders appear in this order. The table is built once when the module loads, so its texts go
 * through t only at render, in the language then in use.
 */
const AMOUNTS: readonly {
  name: Amount;
  label: string;
  hint?: string;
  /**
   * Left out, the slider runs from 0 to 100, the default given where the table is mapped.
   * Intonation alone sets its own range, 1 to 4.
   */
  range?: [number, number];
}[] = [
  { name: 'pitch', label: msg('Pitch'), hint: msg('0 = lowest, 100 = highest. 50 = default Mii.') },
  { name: 'speed', label: msg('Speed'), hint: msg('Speech rate. 50 = default cadence.') },
  {
    name: 'quality',
    label: msg('Quality'),
    hint: msg('Voice clarity. Lower = more lo-fi and muffled, higher = crisper.'),
  },
  { name: 'tone', label: msg('Tone') },
  { name: 'accent', label: msg('Accent [speech]') },
  {
    name: 'intonation',
    label: msg('Intonation'),
    hint: msg("1-4. Controls how much the Mii's voice rises and falls."),
    range: [1, 4],
  },
];

interface Problem {
  /** 0 when the server was not reached. */
  status: number;
  message: string;
  /**
   * What the server said, as text. When empty, the notice leaves out its second block.
   */
  body: string;
}

function readProblem(error: unknown): Problem {
  // The cast checks nothing at run time, so data is tested below before its body is read.
  const { status, data, message } = error as ApiError;
  // The server's own refusals come with what it said.
  if (isObject(data) && 'body' in data) return { status, message, body: toText(own(data, 'body')) };
  // An error that carries no body ends up here with status 0, which advice takes as a server that
  // can't be reached.
  return { status: 0, message: connectionErrorText(error, 'Talkmodachi', { tag: 'talkmodachi' }), body: '' };
}

/**
 * The order of the tests matters: 429 and 0 are both below 500 and would otherwise get the empty
 * answer.
 */
function advice({ status }: Problem) {
  if (status === 429) {
    return t(
      'The free Talkmodachi server is busy. Wait about 30 seconds and try again, or run your own (address above) for no limits.',
    );
  }
  if (status === 0) {
    return t("Can't reach the server URL. Check the URL field is correct and the server is running.");
  }
  // A 404, for example, gets no advice and the notice shows just the server's words, while a 503
  // goes on to the text below.
  if (status < 500) return '';
  return t(
    'The Talkmodachi server had a problem. If you use the free one, it may be down or busy, so try again later. If you run your own, check its window for errors.',
  );
}

export function TalkmodachiPanel() {
  const { updateSetting } = useAppWindow();
  const { name: app } = useStreamAppWords();
  const voice = useSetting('talkmodachi');
  // The patch is merged into the value updateSetting passes in, so other fields changed since this
  // render are kept.
  const change = (patch: Partial<Talkmodachi>) => updateSetting('talkmodachi', old => ({ ...old, ...patch }));
  const [problem, setProblem] = useState<Problem | null>(null);

  async function test(text: string) {
    // Clears the last failure first, so that an old notice doesn't stand beside a test that works.
    setProblem(null);
    try {
      // Only the text is sent, no pitch or language. That is why it matters that TestLine awaits
      // saved() before it calls this: the choices made a moment ago have to be stored first.
      const { src } = await apiRequest('POST /api/talkmodachi/test', { body: { text } });
      // The setting counts in percent and the player gets a fraction: 80 becomes 0.8.
      if (voice.previewInApp) playTestAudio(APP_BASE + src, voice.volume / 100);
      else await tellIfUnheard();
    } catch (error) {
      // Ends the failure here, so the promise given to TestLine still resolves and its button is
      // freed.
      setProblem(readProblem(error));
    }
  }

  return (
    <SectionCard
      title={<span translate="no">Talkmodachi</span>}
      hint={t(
        'Tomodachi Life Mii voices, by dylanpdx. The public host works out of the box: point at a self-hosted instance for lower latency.',
      )}
    >
      <div className="speech-fields">
        <Field
          label={t('Server URL')}
          hint={t('The default points at the public host. Change it if you self-host (see {url}).', {
            url: PROJECT,
          })}
        >
          <input
            type="text"
            className="ui-input sd-hex"
            placeholder={PUBLIC_HOST}
            value={voice.url}
            onChange={({ target }) => change({ url: target.value })}
          />
        </Field>
        <Field label={t('Language')}>
          <SelectMenu
            size="md"
            value={voice.lang}
            options={TALKMODACHI_LANGUAGES.map(([value, label]) => ({ value, label: t(label) }))}
            onChange={lang => change({ lang })}
          />
        </Field>
        {AMOUNTS.map(({ name, label, hint, range: [min, max] = [0, 100] }) => (
          <Slider
            key={name}
            label={t(label)}
            hint={hint && t(hint)}
            min={min}
            max={max}
            value={voice[name]}
            onChange={value => change({ [name]: value })}
          />
        ))}
        <ServiceVolume />
      </div>
      <SwitchRow
        label={t('Preview test audio in app')}
        hint={t(
          'Also plays the test below through this app, so you can hear it without {app} open. Chat TTS always plays through {app} only.',
          { app },
        )}
        checked={voice.previewInApp}
        onChange={previewInApp => change({ previewInApp })}
      />
      <SourceNote />
      <TestLine
        label={t('Test')}
        sample={t('Hello chat, this is a test.')}
        placeholder={t('text to speak…')}
        busyLabel="…"
        run={test}
      />
      {problem && (
        <Notice tone="danger" stack>
          <b>
            {problem.status > 0
              ? t('Talkmodachi error {status}', { status: problem.status })
              : t('Talkmodachi error')}
          </b>
          <code className="speech-answer">{problem.message}</code>
          {problem.body && <code className="speech-answer">{problem.body}</code>}
          {advice(problem) && <span>{advice(problem)}</span>}
        </Notice>
      )}
    </SectionCard>
  );
}
