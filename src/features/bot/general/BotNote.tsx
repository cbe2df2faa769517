import { X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Notice, type NoticeTone } from '../../../components/controls/index.ts';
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
  const [isClosed, setClosed] = useState(() => recall(name) === '1');
  if (isClosed) return null;
  return (
    <Notice
      tone={tone}
      action={
        <>
          {action}
          <button
            type="button"
            className="ui-btn-icon ui-btn-sm"
            title={t('Close')}
            aria-label={t('Close')}
            onClick={() => {
              keep(name, '1');
              setClosed(true);
            }}
          >
            <X size={14} aria-hidden="true" />
          </button>
        </>
      }
    >
      {children}
    </Notice>
  );
}
