import { HandCoins } from 'lucide-react';
import { isTipService } from '#shared/platforms/list.ts';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

interface PlatformMarkProps {
  platform: string;
  size: number;
  /** Its name stands beside it. */
  isNamed?: boolean;
}

/** A platform's logo. Tips of every service are kept under one of them, whose logo would be the wrong one. */
export function PlatformMark({ platform, size, isNamed }: PlatformMarkProps) {
  if (!isTipService(platform)) return <PlatformIcon platform={platform} size={size} isNamed={isNamed} />;
  return isNamed ? (
    <HandCoins size={size} aria-hidden="true" />
  ) : (
    <HandCoins size={size} role="img" aria-label={t('Tips')} />
  );
}
