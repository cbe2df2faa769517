import type { Settings } from '#shared/settings/index.ts';
import { useLive, useSetting } from '../../../live/index.tsx';

export type ChatProfile = Settings['chatProfiles'][number];
export type Overrides = ChatProfile['overrides'];

/** Gives a profile its own value of a setting; without one it follows the main chat overlay again. */
export function withOverride(overrides: Overrides, key: string, value: unknown): Overrides {
  const { [key]: _, ...others } = overrides;
  return value === undefined ? others : { ...others, [key]: value };
}

/** The profile that the pages of the chat overlay are editing; undefined for the look that all of them follow. */
export function useEditedProfile(): ChatProfile | undefined {
  const chosen = useLive('profiles', ({ chat }) => chat);
  return useSetting('chatProfiles').find(({ id }) => id === chosen);
}
