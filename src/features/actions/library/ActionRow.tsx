/*
 * Draws one action of the library as a row: closed it shows name, counts, summary and last run,
 * open it swaps the name for a text box and shows the editor passed in as children. The row holds
 * no state of its own; what the user does goes out through the callbacks and comes back as new
 * props. A closed row is drawn again only when one of a few compared props changes, which puts
 * conditions on the callbacks and on the drag object.
 */
import { ChevronDown, Copy, Play, Trash2 } from 'lucide-react';
import { memo, type ReactNode, useEffect, useRef } from 'react';
import type { ActionRun } from '#shared/contract/actions.ts';
import { msg } from '#shared/msg.ts';
import type { Action } from '#shared/settings/actions.ts';
import { ConfirmButton, Grip, IconButton, Switch, withName } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { ObstacleSign } from '../editor/ObstacleSign.tsx';
import { OUTCOMES, outcomeOf } from '../history/runs.ts';
import { actionSummary } from '../sentences.ts';
import type { LibraryDrag } from './useLibraryDrag.ts';

/**
 * isBlank knows this name both as written here and translated. An action with either name, or
 * none, is blank as long as it has no triggers and no events; with a single trigger it no longer
 * is.
 */
export const NEW_NAME = msg('New action');

/** There is nothing in it that could be lost. */
const isBlank = ({ name, triggers, events }: Action) =>
  triggers.length + events.length === 0 && ['', NEW_NAME, t(NEW_NAME)].includes(name);

interface ActionRowProps {
  action: Action;
  /**
   * Undefined when no run is known, and then neither the glow nor the age is drawn.
   */
  lastRun: ActionRun | undefined;
  /** How long that is ago, in words. */
  ago: string;
  /**
   * Opening or closing always draws the row anew, since the comparison holds only between two
   * closed states. An open row is drawn whenever its parent is.
   */
  isOpen: boolean;
  /** Why nothing can start it, if so. */
  cantStart: string;
  /**
   * Compared by identity, so it has to stay the same object between draws. A new one each time
   * would redraw all the closed rows.
   */
  drag: LibraryDrag;
  /**
   * A closed row keeps the callbacks of its last draw, as new ones alone don't cause another. They
   * must not lean on values that can change without one of the compared props changing too, or a
   * click would work with old ones.
   */
  onToggle: () => void;
  onSwitch: () => void;
  onTest: () => void;
  onRename: (name: string) => void;
  onDuplicate: () => void;
  /**
   * A blank action calls this on the first click, any other only once ConfirmButton has been
   * confirmed.
   */
  onDelete: () => void;
  /**
   * Not compared either: content given to a row that stays closed would not be updated.
   */
  children?: ReactNode;
}

/**
 * The label is what a screen reader hears. Most callers put the name of the action into it, as
 * otherwise the buttons of all rows would sound alike.
 */
const Tool = ({
  title,
  label = title,
  onClick,
  Icon,
}: {
  title: string;
  label?: string;
  onClick: () => void;
  Icon: typeof Play;
}) => <IconButton small icon={Icon} iconSize={15} title={title} ariaLabel={label} onClick={onClick} />;

/**
 * outcomeOf hands back one of the shared objects in OUTCOMES, so comparing with === is enough.
 * Only a run with a failed step gets the extra word; an aborted one shows just its age.
 */
function LastRun({ run, ago }: { run: ActionRun; ago: string }) {
  return (
    <span className="run-time" title={t('Last ran')}>
      {ago}
      {outcomeOf(run) === OUTCOMES.failed && (
        <>
          {' · '}
          <span className="run-outcome" data-tone={OUTCOMES.failed.tone}>
            {t(OUTCOMES.failed.chip)}
          </span>
        </>
      )}
    </span>
  );
}

/** An action in one line, with its editor below while it is open. */
function Row({
  action,
  lastRun,
  ago,
  isOpen,
  cantStart,
  drag,
  onToggle,
  onSwitch,
  onTest,
  onRename,
  onDuplicate,
  onDelete,
  children,
}: ActionRowProps) {
  const { id, name, triggers, events } = action;
  // Only for showing. The text box gets the raw name, so that clearing it leaves it empty and
  // doesn't fill in "(untitled)".
  const shownName = name || t('(untitled)');
  // A missing value counts as on, only false is off. The dot is neutral when off, whatever
  // cantStart says; when on, it is a warning if cantStart has text and a success if it is empty.
  const isOn = action.enabled !== false;
  // Filled only while the row is open, as the box isn't drawn otherwise. Opening by the name
  // removes the button that had the focus, which then falls back to the body, and so the box takes
  // it. Opening by the arrow leaves the focus on the arrow, unless the action is blank.
  const nameBox = useRef<HTMLInputElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: when it opens.
  useEffect(() => {
    // A new one is named first; of any other, the button that opened it may be gone.
    if (isOpen && (isBlank(action) || document.activeElement === document.body)) nameBox.current?.select();
  }, [isOpen]);
  // One trigger and two events give two phrases joined by a dot. Only the closed row shows them.
  const counts = [
    tp(triggers.length, '{count} trigger', '{count} triggers'),
    tp(events.length, '{count} event', '{count} events [steps]'),
  ].join(' · ');
  const trash = <Trash2 size={15} aria-hidden="true" />;
  // The data attributes turn to undefined instead of false, because React would write
  // data-open="false" and a style that asks only for the attribute would still match. The glow
  // counts as fresh below 3000 ms: a run 2999 ms old has it when drawn, one of 3000 ms doesn't.
  return (
    <li className="action-row" data-open={isOpen || undefined} {...drag.row(id)}>
      {/* Drawn anew with every run, and so it glows again. */}
      {lastRun && (
        <span
          key={lastRun.at}
          className="action-glow"
          data-fresh={Date.now() - lastRun.at < 3000 || undefined}
        />
      )}
      <div className="action-head">
        <Grip
          id={id}
          name={shownName}
          title={t('Drag to reorder · drop on a group header to move into that group')}
          handle={drag.handle(id)}
        />
        <span className="sd-dot" data-tone={isOn ? (cantStart ? 'warning' : 'success') : 'neutral'} />
        {isOpen ? (
          <input
            ref={nameBox}
            className="ui-input action-name-box"
            aria-label={t('Action name')}
            placeholder={t('Action name')}
            value={name}
            onChange={({ target }) => onRename(target.value)}
          />
        ) : (
          <button type="button" className="action-name" aria-expanded={false} onClick={onToggle}>
            <span>
              <b translate="no" dir="auto">
                {shownName}
              </b>
              <span className="action-counts">{counts}</span>
              {isOn && cantStart && <ObstacleSign text={cantStart} />}
            </span>
            <span className="action-summary">{actionSummary(action)}</span>
          </button>
        )}
        {!isOpen && lastRun && <LastRun run={lastRun} ago={ago} />}
        <span className="action-tools">
          <Switch
            checked={isOn}
            onChange={onSwitch}
            ariaLabel={withName(t('Action on'), shownName)}
            title={isOn ? t('Action is on: click to disable') : t('Action is off: click to enable')}
          />
          <Tool
            title={t('Test fire (uses the inferred platform from triggers)')}
            label={withName(t('Test fire this action'), shownName)}
            onClick={onTest}
            Icon={Play}
          />
          <Tool
            title={t('Duplicate this action')}
            label={withName(t('Duplicate this action'), shownName)}
            onClick={onDuplicate}
            Icon={Copy}
          />
          {isOpen &&
            (isBlank(action) ? (
              <Tool title={t('Delete this action')} onClick={onDelete} Icon={Trash2} />
            ) : (
              <ConfirmButton
                className="ui-btn-icon ui-btn-sm"
                title={t('Delete this action')}
                confirmTitle={t("Click again to delete. This can't be undone")}
                onConfirm={onDelete}
              >
                {trash}
              </ConfirmButton>
            ))}
          <button
            type="button"
            className="ui-btn-icon ui-btn-sm"
            title={isOpen ? t('Collapse') : t('Expand')}
            aria-label={withName(isOpen ? t('Collapse action') : t('Expand action'), shownName)}
            aria-expanded={isOpen}
            onClick={onToggle}
          >
            <ChevronDown className="sd-chevron" size={15} aria-hidden="true" />
          </button>
        </span>
      </div>
      {children}
    </li>
  );
}

/** There may be hundreds. What a closed one is told to do depends on nothing but what is compared here. */
export const ActionRow = memo(
  Row,
  (old, next) =>
    !old.isOpen &&
    !next.isOpen &&
    old.action === next.action &&
    old.lastRun === next.lastRun &&
    old.cantStart === next.cantStart &&
    old.ago === next.ago &&
    old.drag === next.drag,
);
