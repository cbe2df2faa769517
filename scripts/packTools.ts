// Packs FFmpeg and MediaMTX for a release: installed copies fetch them once, instead of growing by a third. Upload the
// packed files to the download sites together with the installers.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { brotliCompressSync, constants } from 'node:zlib';
import { TRIAL } from '../desktop/features/relay/pusher/optionsTrial.ts';
import type { Pack, PackedFile } from '../desktop/features/relay/toolsPack/manifest.ts';
import { signTools } from './signTools.ts';

const sha256 = (content: Uint8Array | string) => createHash('sha256').update(content).digest('hex');

function packProgram(folder: string, program: string, ending: string, to: string): PackedFile {
  const name = program + ending;
  const bytes = readFileSync(join(folder, name));
  const digest = sha256(bytes);
  const packed = brotliCompressSync(bytes, {
    params: { [constants.BROTLI_PARAM_SIZE_HINT]: bytes.length, [constants.BROTLI_PARAM_LGWIN]: 24 },
  });
  const file = `relay-${program}-${digest.slice(0, 12)}.br`;
  writeFileSync(join(to, file), packed);
  return {
    name,
    file,
    sha256: digest,
    bytes: bytes.length,
    packedBytes: packed.length,
    required: true,
  };
}

/** One for another processor may not run here. */
function refuseForgetful(ffmpeg: string, folder: string) {
  const [name, file] = ['trial.txt', join(folder, 'trial.txt')];
  writeFileSync(file, TRIAL.options);
  const { stdout } = spawnSync(resolve(ffmpeg), TRIAL.args(name), { cwd: folder, encoding: 'utf8' });
  rmSync(file);
  if (!TRIAL.isForgotten(stdout ?? '')) return;
  throw new Error(
    `${ffmpeg} takes no stream keys from files, where other programs can't read them: take 7.1`,
  );
}

/** The pack of the programs in this folder; null when one is missing. `notices`: where their licenses lie. */
export function packTools(folder: string, ending: '' | '.exe', to: string, notices = folder): Pack | null {
  const programs = ['ffmpeg', 'mediamtx'];
  if (!programs.every(program => existsSync(join(folder, program + ending)))) return null;
  if (!existsSync(join(notices, 'licenses.txt'))) {
    throw new Error(`${notices} has no licenses.txt, and nobody may hand its programs out without one`);
  }
  refuseForgetful(join(folder, `ffmpeg${ending}`), to);
  const files = programs.map(program => packProgram(folder, program, ending, to));
  return { id: sha256(files.map(file => file.sha256).join()).slice(0, 12), files };
}

/** Programs of one processor lie in a folder with its name; others run on both. */
function packMac(folder: string, to: string) {
  const packs = ['arm64', 'x64'].map(arch => {
    const own = join(folder, arch);
    return [`darwin-${arch}`, packTools(existsSync(own) ? own : folder, '', to)] as const;
  });
  return packs.every(([, pack]) => pack) ? Object.fromEntries(packs) : null;
}

/** Windows' programs, signed where the release is. */
function packWindows(folder: string, to: string) {
  const azure = process.env.AZURE_SIGNING;
  const signed = azure
    ? signTools(folder, ['ffmpeg.exe', 'mediamtx.exe'], join(to, '..', 'signed'), JSON.parse(azure))
    : folder;
  return packTools(signed, '.exe', to, folder);
}

if (import.meta.main) {
  const root = join(import.meta.dirname, '..');
  const [to, pack] = [join(root, 'out', 'installers'), join(root, 'out', 'pack')];
  rmSync(pack, { recursive: true, force: true });
  for (const folder of [to, pack]) mkdirSync(folder, { recursive: true });
  const manifest =
    process.platform === 'darwin'
      ? packMac(join(root, 'tools', 'mac'), to)
      : packWindows(join(root, 'tools', 'other'), to);
  if (manifest) writeFileSync(join(pack, 'pack.generated.json'), JSON.stringify(manifest));
  else console.warn("FFmpeg and MediaMTX are missing in tools: this release can't simulcast.");
}
