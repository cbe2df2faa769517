/*
 * Runs one moderation action on a platform through its adapter, and turns whatever can't be run
 * into a refusal with a reason. The adapter is asked first; the capability table only explains a
 * step that is missing.
 */
import type { CapabilityKey } from '#shared/platforms/registry.ts';
import { type ModArgs, type Platforms, refuse } from '../../platforms/index.ts';

const STEPS = {
  delete: { step: 'deleteMessage', capability: 'canDelete' },
  timeout: { step: 'timeout', capability: 'canTimeout' },
  ban: { step: 'ban', capability: 'canBan' },
  unban: { step: 'unban', capability: 'canUnban' },
} as const satisfies Record<string, { step: string; capability: CapabilityKey }>;
export type ModWord = keyof typeof STEPS;
/**
 * Object.hasOwn keeps inherited names such as "toString" from passing as actions.
 */
const isKnown = (action: string): action is ModWord => Object.hasOwn(STEPS, action);

/** Fails with what the platform says, or with a refusal when nothing could be tried. */
export async function moderateOnPlatform(
  platforms: Pick<Platforms, 'adapter' | 'capability'>,
  platform: string,
  action: string,
  { channelId, ...args }: ModArgs & { channelId?: string },
) {
  const mod = platforms.adapter(platform)?.mod;
  // Awaited before the step, which gets the result as its second argument. If this fails, the step
  // is never tried.
  const prepared = await mod?.prepare(action as ModWord, { channelId });
  if (isKnown(action)) {
    const { step, capability } = STEPS[action];
    const run = mod?.[step];
    if (run) return void (await run(args, prepared));
    const { supported, reason } = platforms.capability(platform, capability);
    if (!supported) throw refuse(501, reason);
  } else if (mod) throw refuse(400, `unknown action: ${action}`);
  // Left for a step that is missing although its capability counts as supported, and for unknown
  // actions where the platform has no moderation.
  throw refuse(501, `${action} not implemented for ${platform}`);
}
