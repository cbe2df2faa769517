import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { EngineVoice } from '#shared/contract/speech.ts';
import { clamp, isNumber, toText } from '#shared/settings/rules.ts';
import type { RunTool } from '../../../../lib/runTool.ts';
import type { TtsEngine } from '../index.ts';
import { createPowerShell, RestrictedError } from './powershell.ts';
import { createSay } from './say.ts';

export interface Speaking {
  voice: string;
  /** -10 to 10 */
  rate: number;
}

/** The speech program of one operating system. */
export interface SystemSpeech {
  listVoices(): Promise<EngineVoice[]>;
  /** What is left of a text once it can do no harm there. */
  clean(text: string): string;
  /** Writes a WAV file under this path. Other files may lie beside it: the folder is this clip's own. */
  speak(text: string, speaking: Speaking, path: string): Promise<void>;
}

interface Deps {
  platform: NodeJS.Platform;
  run: RunTool;
  /** In place of the program that comes with macOS. */
  say?: string;
}

const rateOf = (value: unknown) =>
  isNumber(value) && Number.isFinite(value) ? clamp(Math.round(value), -10, 10) : 0;

const AREA: Partial<Record<NodeJS.Platform, string>> = { darwin: 'tts.mac' };

/** The voices that came with the computer: they speak without the internet. */
export function createSystemVoices({ platform, run, say }: Deps): TtsEngine {
  const speech: SystemSpeech | null =
    platform === 'win32'
      ? createPowerShell(run)
      : platform === 'darwin'
        ? createSay(run, say || '/usr/bin/say')
        : null;
  let voices: EngineVoice[] | null = null;

  return {
    // The same on both systems, so that a saved voice stays valid when the streamer changes over.
    id: 'sapi',
    name: platform === 'darwin' ? 'Mac voices' : 'Windows SAPI',
    available: speech !== null,

    async listVoices({ refresh }) {
      if (!speech) return [];
      if (voices && !refresh) return voices;
      try {
        voices = await speech.listVoices();
      } catch (error) {
        if (error instanceof RestrictedError) throw error;
        console.warn(`[${AREA[platform] ?? 'tts.sapi'}] listVoices failed:`, (error as Error).message);
        voices = [];
      }
      return voices;
    },

    async synthesize(text, { voice, rate }) {
      if (!speech) throw new Error('Offline voices are only available on Windows and Mac');
      const words = speech.clean(text);
      if (!words) throw new Error('empty text');
      const folder = await mkdtemp(join(tmpdir(), 'sendaro-speech-'));
      try {
        const path = join(folder, 'clip.wav');
        await speech.speak(words, { voice: toText(voice), rate: rateOf(rate) }, path);
        return { body: await readFile(path), contentType: 'audio/wav' };
      } finally {
        await rm(folder, { recursive: true, force: true }).catch(() => {});
      }
    },
  };
}
