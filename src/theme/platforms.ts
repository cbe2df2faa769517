import type { PlatformId } from '#shared/platforms/ids.ts';
import { getPlatform, type PlatformQuery, platformLabel, queryPlatforms } from '#shared/platforms/list.ts';
import { PLATFORM_COLORS } from './tokens.ts';

/** A platform as a page draws it. */
export interface PlatformDescriptor {
  id: string;
  label: string;
  color: string | null;
  logo: string | null;
}

const colors: Readonly<Record<PlatformId, string>> = PLATFORM_COLORS;

/** What no registry knows stands for itself, without colour and logo. */
export function platformDescriptor(id: string): PlatformDescriptor {
  const platform = getPlatform(id);
  return {
    id,
    label: platformLabel(id),
    color: platform && colors[platform.id],
    logo: platform?.logo ?? null,
  };
}

export const platformDescriptors = (query?: PlatformQuery) =>
  queryPlatforms(query).map(({ id }) => platformDescriptor(id));
