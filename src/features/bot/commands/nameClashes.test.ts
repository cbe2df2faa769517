/*
 * Checks nameClashes with one command at a time, placed among fixed neighbours, and looks for a
 * telling part of the warning, or for no warning.
 */
import { expect, test } from 'vitest';
import { nameClashes } from './nameClashes.ts';

const command = (name: string, aliases: string[] = [], enabled = true) => ({ name, aliases, enabled });
/**
 * !quote is off, so a command of that name must get no warning.
 */
const builtIns = [command('!so', ['!shoutout']), command('!quote', [], false)];

test.each([
  ['a name of its own', command('!discord'), ''],
  ['no name', command(' '), 'Type a name'],
  ['no name, but switched off', command('', [], false), ''],
  ['an alias of a built-in one', command('Shoutout'), '!shoutout is a built-in command'],
  ['a built-in one that is off', command('!quote'), ''],
  ['one of read-aloud', command('!hi', ['voice']), '!voice is a read-aloud command'],
  ['an earlier one', command('!hi', ['!SOCIALS ']), '!socials is already one of your commands above'],
  ['an earlier one that is off', command('!old'), ''],
])('%s', (_, own, warning) => {
  // The tested command sits at index 2, which is the entry read below. The !discord after it shows
  // that a later command with the same name doesn't count against an earlier one.
  const all = [command('!links', ['socials']), command('!old', [], false), own, command('!discord')];
  const said = nameClashes(all, builtIns, [{ words: ['!voice'] }])[2];
  if (warning) expect(said).toContain(warning);
  else expect(said).toBe('');
});
