/*
 * Flattens the groups and lists each key of `chatLook` that none of them names, so a forgotten
 * setting fails by name.
 */
import { expect, test } from 'vitest';
import { CHAT_SETTING_GROUPS } from './chatSettingGroups.ts';
import { chatLook } from './settings/chatOverlay.ts';

test('every setting of the look goes back with its page, all but the zoom of the preview', () => {
  const reset = new Set<string>(Object.values(CHAT_SETTING_GROUPS).flat());
  expect(Object.keys(chatLook).filter(key => !reset.has(key))).toEqual(['previewZoomPref']);
});
