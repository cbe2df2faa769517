/*
 * Puts the looks into one ordered list and finds one of them by its id. The list is typed as
 * holding at least one look, so the lookup can fall back on its first entry.
 */
import { arcade } from './arcade.ts';
import { glitch } from './glitch.ts';
import { hud } from './hud.ts';
import { laser } from './laser.ts';
import { neon } from './neon.ts';
import { rush } from './rush.ts';
import { shapes } from './shapes.ts';
import { shards } from './shards.ts';
import { slate } from './slate.ts';
import { synthwave } from './synthwave.ts';
import type { BrbTemplate } from './template.ts';
import { waves } from './waves.ts';

export { BRB_LOOP_SECONDS, type BrbTemplate } from './template.ts';

/** In the order of the cards; the first is the usual one. */
export const BRB_TEMPLATES: readonly [BrbTemplate, ...BrbTemplate[]] = [
  ...([waves, glitch, shapes, slate, laser, synthwave] as const),
  ...[hud, neon, shards, rush, arcade],
];

/**
 * An id that matches no look gives waves, so callers have no undefined to handle.
 */
export const templateById = (id: string): BrbTemplate =>
  BRB_TEMPLATES.find(template => template.id === id) ?? BRB_TEMPLATES[0];
