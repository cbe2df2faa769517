import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { EngineVoice } from '#shared/contract/speech.ts';
import { cut } from '#shared/settings/rules.ts';
import type { RunTool } from '../../../../lib/runTool.ts';
import type { Speaking, SystemSpeech } from './index.ts';

const SPEAK_MS = 30_000;
const LIST_MS = 10_000;
const MOST_OUTPUT = 4 * 1024 * 1024;
const LONGEST = 4000;
const WORDS_A_MINUTE = 175;

/** "Eddy (German (Germany)) de_DE    # Hallo! Ich heiße Eddy." */
const VOICE = /^(.+?)\s+([a-z]{2,3}_[A-Za-z0-9]+)\s+#/gm;

function parseVoices(printed: string): EngineVoice[] {
  const voices = new Map<string, EngineVoice>();
  for (const [, name = '', locale = ''] of printed.matchAll(VOICE)) {
    if (voices.has(name)) continue;
    voices.set(name, { id: name, name, culture: locale.replace('_', '-'), gender: '', age: '' });
  }
  return [...voices.values()];
}

/** It obeys what stands in double brackets: a viewer could make it shout, or be silent for a minute. */
const cleanText = (text: string) => cut(text.replaceAll('\0', '').replace(/\[(?=\[)/g, '[ '), LONGEST).trim();

const sayArgs = ({ voice, rate }: Speaking, textFile: string, path: string) => [
  ...(voice ? ['-v', voice] : []),
  ...['-r', String(Math.round(WORDS_A_MINUTE * 3 ** (rate / 10)))],
  ...['-o', path, '--file-format=WAVE', '--data-format=LEI16@22050'],
  // Never on the command line, where a leading hyphen would be an option.
  ...['-f', textFile],
];

/** macOS' own voices, through the program that comes with it. */
export function createSay(runTool: RunTool, program: string): SystemSpeech {
  async function run(args: string[], timeoutMs: number) {
    const { stdout, stderr, error } = await runTool(program, args, { timeoutMs, maxOutput: MOST_OUTPUT });
    if (error) throw new Error(`say failed: ${cut((stderr || error.message).trim(), 400)}`);
    return stdout;
  }

  return {
    listVoices: async () => parseVoices(await run(['-v', '?'], LIST_MS)),
    clean: cleanText,
    async speak(text, speaking, path) {
      const textFile = join(dirname(path), 'text.txt');
      await writeFile(textFile, text);
      await run(sayArgs(speaking, textFile, path), SPEAK_MS);
    },
  };
}
