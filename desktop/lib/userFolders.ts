import { homedir } from 'node:os';
import { basename } from 'node:path';
import { orElse } from './guard.ts';

export type Rules = readonly (readonly [RegExp, string])[];

export const hide = (text: string, rules: Rules) =>
  rules.reduce((clean, [pattern, instead]) => clean.replace(pattern, instead), text);

/** How the folder of whoever uses this PC is called. */
export const OWN_FOLDER = orElse('', () => basename(homedir()));

/**
 * Paths tell who uses the PC. `own`: how this user's folder is called. Windows allows blanks in the name, which then runs
 * to the next slash; behind the last one only the name itself tells where it ends.
 */
export function userFolders(own: string): Rules {
  const name = own ? String.raw`${own.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`)}(?![\p{L}\p{N}])|` : '';
  return [
    [
      new RegExp(
        String.raw`\b([a-z]:[\\/]+Users[\\/]+)(?:${name}[^\\/:*?"<>|\r\n]+(?=[\\/])|[^\\/\s"']+)`,
        'giu',
      ),
      '$1[user]',
    ],
    [new RegExp(String.raw`((?<![^\s"'(=:/])(?:Users|home)/)(?:${name}[^/\s"']+)`, 'gu'), '$1[user]'],
  ];
}
