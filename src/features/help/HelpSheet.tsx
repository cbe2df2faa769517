import { ArrowLeft, X } from 'lucide-react';
import { Activity, type ReactNode, type RefObject, useRef, useState } from 'react';
import { IconButton } from '../../components/controls/index.ts';
import { useFocusTrap } from '../../components/layers/index.ts';
import { LogoTile, useLastShown, usePresence } from '../../components/motion/index.ts';
import { t } from '../../i18n/index.ts';
import type { useAnswer } from '../../services/useAnswer.ts';
import { useLatest } from '../../services/useLatest.ts';
import { usePoll } from '../../services/usePoll.ts';
import type { InboxAnswer } from './inbox.ts';
import type { Go } from './useHelpView.ts';
import { Conversation } from './views/Conversation.tsx';
import { ConversationList } from './views/ConversationList.tsx';
import { SignInPrompt } from './views/SignInPrompt.tsx';

const CLOSING_MS = 220;
const LIST_MS = 15_000;

interface SheetFrameProps {
  open: boolean;
  onClose: () => void;
  /** Names it for a screen reader. */
  name: string;
  className?: string;
  children: ReactNode;
}

/** The panel at the corner, or over the whole of a small window. */
export function SheetFrame({ open, onClose, name, className = '', children }: SheetFrameProps) {
  const box: RefObject<HTMLDivElement | null> = useRef(null);
  const { mounted, closing } = usePresence(open, CLOSING_MS);
  const content = useLastShown(open, children);
  useFocusTrap(open, box, onClose);
  if (!mounted) return null;
  return (
    <div className="help-sheet" data-closing={closing || undefined} inert={closing}>
      <button
        type="button"
        className="help-backdrop"
        aria-label={t('Close the inbox')}
        tabIndex={-1}
        onClick={onClose}
      />
      <div
        ref={box}
        className={`help-panel ${className}`.trim()}
        role="dialog"
        aria-modal="true"
        aria-label={name}
        tabIndex={-1}
      >
        {content}
      </div>
    </div>
  );
}

interface SheetHeadProps {
  title: string;
  subtitle?: string;
  back?: { name: string; act: () => void };
  onClose: () => void;
}

export const SheetHead = ({ title, subtitle, back, onClose }: SheetHeadProps) => (
  <header className="help-head">
    {back && <IconButton icon={ArrowLeft} iconSize={16} title={back.name} onClick={back.act} />}
    <LogoTile size={38} />
    <div>
      <h2 translate="no">{title}</h2>
      {subtitle && <p className="sd-hint">{subtitle}</p>}
    </div>
    <IconButton icon={X} iconSize={16} title={t('Close')} onClick={onClose} />
  </header>
);

interface HelpSheetProps {
  /** Null while the sheet is closed. */
  view: string | null;
  go: Go;
  signedOut: boolean;
  inbox: ReturnType<typeof useAnswer<InboxAnswer>>;
}

/** The streamer's conversations with the Sendaro team. */
export function HelpSheet({ view, go, signedOut, inbox }: HelpSheetProps) {
  const [subject, setSubject] = useState('');
  /** The question that was begun in the box that is still open. */
  const [begun, setBegun] = useState('');
  const { value, ask } = inbox;
  const latestView = useLatest(view);
  const id = view && /^\d+$/.test(view) ? view : null;
  // Whoever has never asked can do so at once.
  const isFirst = value !== null && value.tickets.length === 0 && !value.blocked;
  const isNew = view === 'new' || (id === null && isFirst);
  const isList = id === null && view !== 'new';
  usePoll(ask, view !== null && isList && !signedOut ? LIST_MS : null);

  const close = () => go(null);
  const toList = () => go('list');
  return (
    <SheetFrame open={view !== null} onClose={close} name={t('Chat with the Sendaro team')}>
      <SheetHead
        title={(id && subject) || t('Sendaro team')}
        subtitle={id && subject ? t('Sendaro team') : t('Usually replies within a day')}
        back={isList || signedOut ? undefined : { name: t('Your conversations'), act: toList }}
        onClose={close}
      />
      {signedOut && <SignInPrompt onClose={close} />}
      <Activity mode={signedOut ? 'hidden' : 'visible'}>
        {id || isNew ? (
          <Conversation
            key={id && id !== begun ? id : 'new'}
            id={id}
            onBegun={next => {
              void ask();
              // Whoever has closed the chat meanwhile, or looks at another question, is left alone.
              if (latestView.current !== view) return;
              setBegun(next);
              go(next, { replace: true });
            }}
            onSubject={setSubject}
            onBack={toList}
          />
        ) : (
          <ConversationList
            inbox={inbox}
            onOpen={next => {
              setBegun('');
              go(next);
            }}
          />
        )}
      </Activity>
    </SheetFrame>
  );
}
