import type { ReactNode } from 'react';
import { t } from '../../i18n/index.ts';
import { Notice, NoticeButton } from './notes.tsx';

interface TryAgainNoticeProps {
  tone?: 'warning' | 'danger';
  /** It is being tried right now. */
  isAsking?: boolean;
  onRetry: () => unknown;
  children: ReactNode;
}

/** What didn't work, and the way to try again. */
export const TryAgainNotice = ({ tone = 'warning', isAsking, onRetry, children }: TryAgainNoticeProps) => (
  <Notice
    tone={tone}
    action={
      <NoticeButton disabled={isAsking} onClick={() => void onRetry()}>
        {isAsking ? t('Trying…') : t('Try again')}
      </NoticeButton>
    }
  >
    {children}
  </Notice>
);
