/*
 * Ties each platform's id to the name and logo shown for it. The ids are the keys everywhere, and
 * isKnown narrows a plain string to one of them before it is used for a lookup.
 */
import { SCHEDULER_PLATFORMS, type SchedulerPlatform } from '#shared/contract/videoScheduler.ts';
import { PlatformMark } from '../../components/widgets/index.ts';

export const PLATFORM_NAMES: Record<SchedulerPlatform, string> = {
  youtube: 'YouTube',
  instagram: 'Instagram',
  tiktok: 'TikTok',
  twitter: 'X',
};

/**
 * An own-property check refuses inherited names such as "toString", which `in` would accept.
 */
export const isKnown = (id: string): id is SchedulerPlatform => Object.hasOwn(PLATFORM_NAMES, id);
export const PLATFORM_LIST = SCHEDULER_PLATFORMS.map(id => ({ id, name: PLATFORM_NAMES[id] }));

interface MarkProps {
  platform: SchedulerPlatform;
  size?: number;
  /** Nothing beside it says its name. */
  isAlone?: boolean;
}

/** The platform's logo. */
export const Mark = ({ platform, size = 22, isAlone = false }: MarkProps) => (
  <span>
    <PlatformMark
      platform={platform === 'twitter' ? 'x' : platform}
      label={PLATFORM_NAMES[platform]}
      size={size}
      isAlone={isAlone}
    />
  </span>
);
