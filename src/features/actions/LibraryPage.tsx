import './actions.css';
import './editor/editor.css';
import './history/history.css';
import './library/library.css';
import './services/services.css';
import { useMemo, useState } from 'react';
import type { Action } from '#shared/settings/actions.ts';
import { MutedText } from '../../components/controls/index.ts';
import { toast } from '../../components/layers/index.ts';
import { Collapse } from '../../components/motion/index.ts';
import { t } from '../../i18n/index.ts';
import { timeAgo } from '../../i18n/timeAgo.ts';
import { useTick } from '../../overlay/useTick.ts';
import { isRemoteMode } from '../../services/address.ts';
import { newActionId, withNewIds } from './actions.ts';
import { ActionEditor } from './editor/ActionEditor.tsx';
import { type Drop, groupNames, groupsOf, keyOf, moveAction, UNGROUPED } from './groups.ts';
import { useRuns } from './history/runs.ts';
import { ActionRow, NEW_NAME } from './library/ActionRow.tsx';
import { ActionsIntro } from './library/ActionsIntro.tsx';
import { GroupHead } from './library/GroupHead.tsx';
import { ImportCard } from './library/ImportCard.tsx';
import { Toolbar } from './library/Toolbar.tsx';
import { useCollapsedGroups } from './library/useCollapsedGroups.ts';
import { useLibraryDrag } from './library/useLibraryDrag.ts';
import { testPlatform } from './sentences.ts';
import { ServicesPanel } from './services/ServicesPanel.tsx';
import { missingPart, STARTERS, type Starter, suggestedActions } from './starters.ts';
import { useLibrary } from './useLibrary.ts';
import { ObsContext, useObs } from './useObs.ts';
import { useTestRun } from './useTestRun.ts';
import { Variables } from './Variables.tsx';

/** How old the last runs are. */
const AGES_EVERY_MS = 10_000;

/** "When this happens, do that": all that the streamer has set up. */
export default function LibraryPage() {
  const library = useLibrary();
  const { items, enabled, change, changeItems } = library;
  const obs = useObs();
  const runs = useRuns().runs ?? [];
  const runTest = useTestRun();
  useTick(AGES_EVERY_MS);
  const groups = useCollapsedGroups();
  const [search, setSearch] = useState('');
  const [openId, showOpen] = useState('');
  /** The action that is being edited stays in its place: another name or group must not carry its editor away. */
  const [held, setHeld] = useState<{ id: string; key: string }>();
  const [isImporting, setImporting] = useState(false);

  const starters = suggestedActions(STARTERS, library, { web: isRemoteMode });
  const ranAt = useMemo(() => new Map(runs.toReversed().map(run => [run.actionId, run.at])), [runs]);
  const wanted = search.toLowerCase();
  const isHeld = ({ id }: Action) => id === held?.id;
  const shown = groupsOf(
    items.filter(action => isHeld(action) || action.name.toLowerCase().includes(wanted)),
    action => (isHeld(action) ? held!.key : keyOf(action)),
  );
  const hasHeads = shown.some(({ key }) => key !== UNGROUPED);

  function setOpenId(id: string) {
    showOpen(id);
    setHeld(undefined);
  }
  const drag = useLibraryDrag((id: string, drop: Drop) => {
    setHeld(undefined);
    changeItems(now => moveAction(now, id, drop));
    if (drop.kind === 'group') groups.collapse(drop.key, false);
  });
  const replace = (action: Action) =>
    changeItems(now => now.map(old => (old.id === action.id ? action : old)));

  function addOnTop(action: Action) {
    // Whatever hides other actions must not hide this one.
    setSearch('');
    groups.collapse(UNGROUPED, false);
    changeItems(now => [action, ...now]);
    setOpenId(action.id);
  }
  const addNew = () =>
    addOnTop({
      id: newActionId(),
      name: t(NEW_NAME),
      enabled: true,
      queue: 'concurrent',
      triggers: [],
      events: [],
    });
  function use({ build, needs }: Starter) {
    addOnTop(build());
    if (needs)
      toast(t('Added switched off: put in {needs}, then switch it on.', { needs: t(needs) }), 'info');
  }
  function duplicate(action: Action) {
    const [copy] = withNewIds([action]);
    const named = { ...copy!, name: t('{name} (copy)', { name: action.name || t('Action') }) };
    changeItems(now => now.flatMap(old => (old.id === action.id ? [old, named] : [old])));
    setOpenId(named.id);
  }
  function toggleOn(action: Action) {
    const needs = action.enabled === false && missingPart(action);
    if (!needs) return replace({ ...action, enabled: action.enabled === false });
    setOpenId(action.id);
    toast(t('Put in {needs} first, then switch it on.', { needs: t(needs) }), 'info');
  }

  function row(action: Action) {
    const { id } = action;
    const isOpen = id === openId;
    const needs = action.enabled === false ? missingPart(action) : '';
    const lastRun = ranAt.get(id);
    function edit(next: Action) {
      setHeld(now => now ?? { id, key: keyOf(action) });
      replace(next);
    }
    return (
      <ActionRow
        key={id}
        action={action}
        ranAt={lastRun}
        ago={lastRun === undefined ? '' : timeAgo(lastRun)}
        isOpen={isOpen}
        drag={drag}
        onToggle={() => setOpenId(isOpen ? '' : id)}
        onSwitch={() => toggleOn(action)}
        onTest={() =>
          runTest(id, { user: 'TestUser', role: 'broadcaster', platform: testPlatform(action.triggers) })
        }
        onRename={name => edit({ ...action, name })}
        onDuplicate={() => duplicate(action)}
        onDelete={() => {
          setOpenId('');
          changeItems(now => now.filter(old => old.id !== id));
        }}
      >
        <Collapse show={needs !== ''} className="action-needs">
          {t('Off until you put in {needs}. Open it, change that, then switch it on.', { needs: t(needs) })}
        </Collapse>
        <Collapse show={isOpen}>
          <ActionEditor
            action={action}
            onChange={edit}
            onTest={viewer => runTest(id, viewer)}
            runs={runs}
            groups={groupNames(items)}
          />
        </Collapse>
      </ActionRow>
    );
  }

  return (
    <ObsContext value={obs}>
      <div className="actions-page">
        <ServicesPanel obs={obs} />
        {items.length > 0 && <Variables library={library} />}
        {items.length > 0 && (
          <Toolbar
            actions={items}
            search={search}
            onSearch={text => {
              setHeld(undefined);
              setSearch(text);
            }}
            isOn={enabled}
            onSwitch={on => change(() => ({ enabled: on }))}
            starters={starters}
            onUse={use}
            onNew={addNew}
            isImporting={isImporting}
            onImport={() => setImporting(!isImporting)}
          />
        )}
        {isImporting && (
          <ImportCard
            canReplace={items.length > 0}
            onClose={() => setImporting(false)}
            onImport={(added, replacing) => {
              setOpenId('');
              changeItems(now => (replacing ? added : [...added, ...now]));
            }}
          />
        )}
        {items.length === 0 && (
          <ActionsIntro
            starters={starters}
            onUse={use}
            onStart={addNew}
            onImport={() => setImporting(true)}
          />
        )}
        {items.length > 0 && shown.length === 0 && (
          <MutedText center>
            {t('No actions match "{filter}". Clear the search to see all {count}.', {
              filter: search,
              count: items.length,
            })}
          </MutedText>
        )}
        {shown.map(({ key, actions }) => (
          <section key={key} className="sd-list">
            {hasHeads && (
              <GroupHead
                group={key}
                count={actions.length}
                library={library}
                drag={drag}
                isCollapsed={groups.isCollapsed(key)}
                onCollapse={() => groups.collapse(key, !groups.isCollapsed(key))}
                onRemoved={() => setOpenId('')}
              />
            )}
            {!(hasHeads && groups.isCollapsed(key)) && <ul className="sd-list">{actions.map(row)}</ul>}
          </section>
        ))}
      </div>
    </ObsContext>
  );
}
