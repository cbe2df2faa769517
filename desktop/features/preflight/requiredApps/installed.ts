/*
 * Suggests programs that viewers may need, by looking for a short list of known ones in the Steam
 * libraries of this computer. findInstalled reads the libraries and their app ids first, then
 * tries each program in one library after the other, and programIn tells whether its folder holds
 * something to start. Each suggestion carries a path in a form that launchProgram accepts.
 */
import { existsSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { ProgramSuggestion } from '#shared/contract/preflight.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { steamIds, steamLibraries } from './steam.ts';

/** Games and tools that answer viewers by themselves. `folder`: in Steam's library. */
const KNOWN = [
  {
    name: 'LurkBait Twitch Fishing',
    folder: 'LurkBait Twitch Fishing',
    exe: 'LurkBait Twitch Fishing.exe',
    reason: msg('!fish and fishing redeems'),
  },
  {
    name: 'Stream Raiders',
    folder: 'Stream Raiders',
    exe: 'StreamRaiders.exe',
    reason: msg('Stream Raiders viewer battles'),
  },
  {
    name: 'Marbles on Stream',
    folder: 'Marbles On Stream',
    exe: 'MarblesOnStream.exe',
    reason: msg('!play marble races'),
  },
  {
    name: 'Stream Avatars',
    folder: 'Stream Avatars',
    exe: 'Stream Avatars.exe',
    reason: msg('viewer avatars'),
  },
  {
    name: 'VTube Studio',
    folder: 'VTube Studio',
    exe: 'VTube Studio.exe',
    reason: msg('VTuber model'),
  },
];

/**
 * Any other platform has no entry, and findInstalled then starts from an empty list.
 */
const ROOTS: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  win32: [String.raw`C:\Program Files (x86)\Steam`, String.raw`C:\Program Files\Steam`],
  darwin: [join(homedir(), 'Library/Application Support/Steam')],
};

/** The program of a game's folder: a file on Windows, any app on a Mac. */
async function programIn(folder: string, exe: string, platform: NodeJS.Platform) {
  if (platform === 'win32') return existsSync(join(folder, exe)) ? exe : undefined;
  // The name isn't compared on a Mac. A folder that is missing or unreadable counts as empty.
  return (await readdir(folder).catch(() => [])).find(name => name.endsWith('.app'));
}

/** Known programs that Steam has installed here. */
export async function findInstalled(
  { platform, t }: { platform: NodeJS.Platform; t: Translate },
  roots = ROOTS[platform] ?? [],
): Promise<ProgramSuggestion[]> {
  const libraries = await Promise.all(
    (await steamLibraries(roots)).map(async library => ({ library, ids: await steamIds(library) })),
  );
  const suggestions: ProgramSuggestion[] = [];
  // The outer loop goes over the programs, so suggestions keep the order of KNOWN, whichever
  // library holds them.
  for (const { name, folder, exe, reason } of KNOWN) {
    for (const { library, ids } of libraries) {
      const home = join(library, 'steamapps', 'common', folder);
      const program = await programIn(home, exe, platform);
      if (!program) continue;
      // Some start through Steam only.
      const id = ids.get(folder.toLowerCase());
      const path = id ? `steam://rungameid/${id}` : join(home, program);
      // "Game.app" becomes "Game", the form in which running Mac apps are listed too.
      suggestions.push({ name, exe: program.replace(/\.app$/, ''), reason: t(reason), path });
      // The first library wins, so a program that lies in two is suggested once.
      break;
    }
  }
  return suggestions;
}
