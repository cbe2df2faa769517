/*
 * Runs the clip and marker keys against a fake Twitch that notes each call, so both the answers
 * and what was really asked of Twitch can be compared.
 */
import { expect, test } from 'vitest';
import { t } from '../../../../../src/i18n/node.ts';
import type { DeckState } from '../../catalog/index.ts';
import type { Handed } from '../handed.ts';
import { chatPresses } from './chat.ts';

test('a break can be clipped and marked, as the keys say, and what nobody sees can’t', async () => {
  const made: string[] = [];
  const twitch = {
    isSignedIn: () => true,
    createClip: async () => made.push('clip'),
    createMarker: async () => made.push('marker'),
  };
  const { clip, marker } = chatPresses({ twitch, t } as unknown as Handed);
  const press = (key: typeof clip, kind: NonNullable<DeckState['stream']>['kind']) => {
    const now: DeckState = { stream: { kind } };
    return key({ shown: now, now, confirmed: false, settings: {} });
  };
  expect(await press(clip, 'brb')).toEqual({ ok: true, text: 'Clip saved' });
  expect(await press(marker, 'paused')).toEqual({ ok: true, text: 'Marked' });
  // The refusal has to come before `createClip`; that is why `made` holds just one clip below.
  expect(await press(clip, 'test')).toEqual({ ok: false, text: 'When live' });
  expect(made).toEqual(['clip', 'marker']);
});
