/*
 * Puts the staff inbox in a sheet, with a button that opens it while it's closed. The view name
 * from useHelpView decides what is drawn: digits are a question, 'u' and digits are a person,
 * 'helper' is the settings, and other names give the list. Pages move on by calling go with such a
 * name, and null closes the sheet.
 */
import '../../features/help/help.css';
import './staff.css';
import { Inbox } from 'lucide-react';
import { useState } from 'react';
import { countText } from '../../components/nav/index.ts';
import { SheetFrame, SheetHead } from '../../features/help/HelpSheet.tsx';
import { useHelpView } from '../../features/help/useHelpView.ts';
import { HelperSettings } from './HelperSettings.tsx';
import type { Filter } from './records.ts';
import { StaffList } from './StaffList.tsx';
import { StaffPersonThread } from './StaffPersonThread.tsx';
import { StaffQuestion } from './StaffQuestion.tsx';

/** The same sheet for the service's own people, on its website: the app never shows it. */
export function StaffInbox({ waiting }: { waiting: number }) {
  const { view, go } = useHelpView();
  // Kept here and not in StaffList, which is unmounted while a question is open; that way the
  // chosen filter is still there on the way back.
  const [filter, setFilter] = useState<Filter>('need');
  // '42' gives the id '42', while 'u42' fails this test and gives the person '42' on the next
  // line. The anchors keep the two apart.
  const id = view && /^\d+$/.test(view) ? view : null;
  const person = /^u(\d+)$/.exec(view ?? '')?.[1];
  const isHelper = view === 'helper';
  // Whatever matches none of the three falls back to the list, so an unknown name still leads
  // somewhere useful. Null lands here too, with the frame told to be closed.
  const isList = !id && !person && !isHelper;
  const title = id ? 'Question' : person ? 'Messages' : isHelper ? 'Automatic answers' : 'Inbox';
  const name = waiting > 0 ? `Inbox: ${waiting} need an answer` : 'Inbox';

  // The keys make React build a question or person page afresh for each id, so the seed and the
  // translation choice of one customer don't carry over to the next.
  return (
    <div translate="no">
      <SheetFrame open={view !== null} onClose={() => go(null)} name={title} className="wide">
        <SheetHead
          title={title}
          back={isList ? undefined : { name: 'All questions', act: () => go('list') }}
          onClose={() => go(null)}
        />
        {id && <StaffQuestion key={id} id={id} onOpen={go} />}
        {person && <StaffPersonThread key={person} id={person} onOpen={go} />}
        {isHelper && (
          <HelperSettings
            onOpen={go}
            onShowAnswers={() => {
              // Set along with the view, so the list opens on the helper's answers and not on the
              // filter used before.
              setFilter('helper');
              go('list');
            }}
          />
        )}
        {isList && <StaffList filter={filter} onFilter={setFilter} onOpen={go} />}
      </SheetFrame>
      {view === null && (
        <div className="help-launcher">
          <button
            type="button"
            className="help-button"
            aria-label={name}
            title={name}
            onClick={() => go('list')}
          >
            <Inbox size={24} aria-hidden="true" />
            {waiting > 0 && (
              <span className="nav-count" aria-hidden="true">
                {countText(waiting)}
              </span>
            )}
          </button>
        </div>
      )}
    </div>
  );
}
