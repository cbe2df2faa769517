/*
 * Checks that switching auto-mod on by hand translates the warning only while it still equals the
 * default text.
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { addMessages, startViewersLanguage } from '../../../i18n/index.ts';
import { switchedAutoMod } from './switchedAutoMod.ts';

test('viewers are told in their language why a message is gone, or in the streamer’s own words', async () => {
  const { autoMod } = DEFAULTS.settings.sendaroBot;
  await startViewersLanguage('de', () => true);
  // The German text is keyed by the default template itself, so a reworded default still finds its
  // translation here.
  addMessages('de', { [autoMod.warn.template]: '@{user} das geht hier nicht.' });
  const said = (template: string) =>
    switchedAutoMod({ ...autoMod, warn: { enabled: true, template } }, true).warn.template;
  expect(said(autoMod.warn.template)).toBe('@{user} das geht hier nicht.');
  expect(said('Lass das, {user}')).toBe('Lass das, {user}');
});
