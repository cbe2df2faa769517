/*
 * Shows its children in a Notice until the close button is pressed. Closing stores a mark under
 * the note's id, and that mark keeps the note away when it is mounted again.
 */
import { X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { IconButton, Notice, type NoticeTone } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { keep, recall } from '../../../services/stored.ts';

interface BotNoteProps {
  /** Another id is another note, which shows again. */
  id: string;
  tone?: NoticeTone;
  action?: ReactNode;
  children: ReactNode;
}

/** A note that the streamer can put away for good. */
export function BotNote({ id, tone = 'warning', action, children }: BotNoteProps) {
  const name = `sdBotNote:${id}`;
  // The stored mark is read only on mount, so a caller that changes the id of a mounted note must
  // also change its React key, as Header does for SignInNote.
  const [isClosed, setClosed] = useState(() => recall(name) === '1');
  if (isClosed) return null;
  return (
    <Notice
      tone={tone}
      action={
        <>
          {action}
          <IconButton
            small
            icon={X}
            title={t('Close')}
            onClick={() => {
              keep(name, '1');
              setClosed(true);
            }}
          />
        </>
      }
    >
      {children}
    </Notice>
  );
}
