/*
 * Draws the whole page of actions from one `library`, which the list, the variables and the group
 * heads all read and change. `useActionList` turns its items into `shown`, sections of a group's
 * key and its actions, and keeps the search and the one open row. Each action becomes a row with
 * its editor inside, and edits go back through the list to the library. With no actions at all, an
 * introduction takes the place of the toolbar, the main switch and the variables.
 */
import './actions.css';
import './editor/editor.css';
import './history/history.css';
import './library/library.css';
import './services/services.css';
import { useMemo, useState } from 'react';
import type { Action } from '#shared/settings/actions.ts';
import { MutedText } from '../../components/controls/index.ts';
import { Collapse } from '../../components/motion/index.ts';
import { PageHead } from '../../components/page/index.ts';
import { t } from '../../i18n/index.ts';
import { timeAgo } from '../../i18n/times.ts';
import { useConnected } from '../../live/useConnected.ts';
import { isRemoteMode } from '../../services/address.ts';
import { useLatest } from '../../services/useLatest.ts';
import { ActionEditor } from './editor/ActionEditor.tsx';
import { groupNames, UNGROUPED } from './groups.ts';
import { useRuns } from './history/runs.ts';
import { ActionRow } from './library/ActionRow.tsx';
import { ActionsIntro } from './library/ActionsIntro.tsx';
import { GroupHead } from './library/GroupHead.tsx';
import { ImportCard } from './library/ImportCard.tsx';
import { Toolbar } from './library/Toolbar.tsx';
import { useCantStart } from './library/useCantStart.ts';
import { testPlatform, testUser } from './sentences.ts';
import { ServicesPanel } from './services/ServicesPanel.tsx';
import { ServicesContext, useServices } from './services/useServices.ts';
import { actionsStanding } from './standing.ts';
import { missingPart, STARTERS, suggestedActions } from './starters.ts';
import { useActionList } from './useActionList.ts';
import { useLibrary } from './useLibrary.ts';
import { ObsContext, useObs } from './useObs.ts';
import { useTestRun } from './useTestRun.ts';
import { Variables } from './Variables.tsx';

/** "When this happens, do that": all that the streamer has set up. */
export default function LibraryPage() {
  const library = useLibrary();
  const { items, enabled, change, changeItems } = library;
  const obs = useObs();
  // The order matters: the services need `obs`, and `cantStart` needs the services. Both are also
  // given to the parts below through contexts, so that those share this state instead of making
  // their own.
  const services = useServices(obs);
  const cantStart = useCantStart(services, items);
  const runs = useRuns().runs ?? [];
  // Serves two buttons: a row's own test makes up a viewer and platform from the action's
  // triggers, while the editor passes the viewer that was chosen there.
  const runTest = useTestRun();
  // A closed row isn't drawn anew for it.
  const connected = useLatest(useConnected());
  const list = useActionList(library);
  // `openId` is a single id, so opening one row closes the other; '' means that none is open.
  const { groups, search, shown, openId, setOpenId, drag } = list;
  const [isImporting, setImporting] = useState(false);

  const starters = suggestedActions(STARTERS, library, { web: isRemoteMode });
  // A later entry of a Map replaces an earlier one, so the runs are turned round to let the first
  // run of each action win. Runs of a, b, a become a, b, a from the back, and the entry for a ends
  // as the one that stood first.
  const lastRuns = useMemo(() => new Map(runs.toReversed().map(run => [run.actionId, run])), [runs]);
  // When all that is shown is ungrouped, there are no heads. The sections then ignore whether they
  // are collapsed, as nothing would be there to open them again.
  const hasHeads = shown.some(({ key }) => key !== UNGROUPED);

  function row(action: Action) {
    const { id } = action;
    const isOpen = id === openId;
    // Asked only of an action that is switched off by an explicit false; one without `enabled`
    // counts as on. An empty text keeps the note below closed.
    const needs = action.enabled === false ? missingPart(action) : '';
    const lastRun = lastRuns.get(id);
    // Renaming and the editor share this path. Both hand over a whole action, and the list gets
    // the one from this drawing along with it.
    const edit = (next: Action) => list.edit(action, next);
    return (
      <ActionRow
        key={id}
        action={action}
        lastRun={lastRun}
        ago={lastRun ? timeAgo(lastRun.at) : ''}
        isOpen={isOpen}
        cantStart={cantStart(action)}
        drag={drag}
        onToggle={() => setOpenId(isOpen ? '' : id)}
        onSwitch={() => list.toggleOn(action)}
        onTest={() =>
          runTest(id, {
            user: testUser(action.triggers),
            platform: testPlatform(action.triggers, connected.current),
          })
        }
        onRename={name => edit({ ...action, name })}
        onDuplicate={() => list.duplicate(action)}
        onDelete={() => list.remove(id)}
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

  // Three states are told apart below: no actions, actions of which the search finds none, and
  // sections to show. The import card may be open in each of them, but offers to replace only
  // where there is something to replace.
  return (
    <ObsContext value={obs}>
      <ServicesContext value={services}>
        <div className="actions-page">
          {items.length > 0 && (
            <PageHead
              standing={actionsStanding(library)}
              toggle={{
                name: t('All actions'),
                isOn: enabled,
                // The function returns just the field that changes, as for the variables.
                turn: on => change(() => ({ enabled: on })),
              }}
            />
          )}
          <ServicesPanel services={services} />
          {items.length > 0 && <Variables library={library} />}
          {items.length > 0 && (
            <Toolbar
              actions={items}
              search={search}
              onSearch={list.setSearch}
              starters={starters}
              onUse={list.use}
              onNew={list.addNew}
              isImporting={isImporting}
              onImport={() => setImporting(!isImporting)}
            />
          )}
          {isImporting && (
            <ImportCard
              canReplace={items.length > 0}
              onClose={() => setImporting(false)}
              onImport={(added, replacing) => {
                // Closes the editor first, since a replacement may remove the action that it
                // shows. Otherwise the new ones go on top: importing x into a, b gives x, a, b.
                setOpenId('');
                // Works on the list that `changeItems` hands over, not on `items` of this drawing.
                changeItems(now => (replacing ? added : [...added, ...now]));
              }}
            />
          )}
          {items.length === 0 && (
            <ActionsIntro
              starters={starters}
              onUse={list.use}
              onStart={list.addNew}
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
      </ServicesContext>
    </ObsContext>
  );
}
