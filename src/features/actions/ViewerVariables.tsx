/*
 * Lists the values stored for viewers and lets the streamer change one or drop a viewer. The hook
 * owns the search and asks the service again when the search changes, when a `viewerVariables`
 * frame comes, and after a change made here. The answer is the only source of what is shown: a
 * change is sent first, and the list then follows from asking anew.
 */
import { useEffect, useState } from 'react';
import type { ViewerVariables } from '#shared/contract/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { ConfirmButton, MutedText, SavedInput } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useFrame } from '../../live/index.tsx';
import { usePanel } from '../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';

/**
 * Stands in until there is an answer. Its total of 0 makes `ViewerList` draw nothing, and the
 * summary of the card count 0.
 */
const NONE = { total: 0, viewers: [] };

/** Thousands of viewers may have values: the page asks for those that it shows. */
export function useViewerVariables() {
  const [search, setSearch] = useState('');
  // The search goes along as a query, so the filtering is the service's work and not done on the
  // viewers at hand.
  const { value, ask } = usePanel(() => apiRequest('GET /api/actions/viewers', { query: { search } }), {});
  useFrame('viewerVariables', ask);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another name is another question.
  useEffect(() => void ask(), [search, ask]);
  // The state of the search comes after the answer, so a field of the same name in the answer
  // couldn't replace it.
  return { ...(value ?? NONE), search, setSearch, ask };
}

/**
 * Without `name`, the request is for everything stored for the viewer; with a name and a value, it
 * is for that one variable.
 */
async function changeViewer(body: { viewer: string; name?: string; value?: string }) {
  return apiPostWithToast('POST /api/actions/viewers', {
    body,
    failMessage: t('Could not change the value'),
  });
}

function Viewer({ viewer, values, onChanged }: ViewerVariables & { onChanged: () => void }) {
  // Called with nothing by "Drop user", with a name and a text by a field. The list is asked for
  // only after the request has ended, or it could still bring the old values.
  const change = async (name?: string, value?: string) => {
    await changeViewer({ viewer, name, value });
    onChanged();
  };
  // The fields pass the typed text on as it is, spaces included, and save through `change` under
  // the name of their row.
  return (
    <div className="sd-well sd-list">
      <header className="sd-line">
        <code className="action-grow">{viewer}</code>
        <ConfirmButton
          className="ui-btn-secondary ui-btn-sm"
          title={t('Delete every variable stored for this user')}
          confirmTitle={t("Click again to drop this user's variables")}
          confirmContent={t('Click again to drop')}
          onConfirm={() => change()}
        >
          {t('Drop user')}
        </ConfirmButton>
      </header>
      {Object.entries(values).map(([name, value]) => (
        <div key={name} className="variable-row">
          <code>{name}</code>
          <SavedInput
            ariaLabel={t('Value of {name} for {user}', { name, user: viewer })}
            value={toText(value)}
            clean={typed => typed}
            onSave={next => change(name, next)}
          />
        </div>
      ))}
    </div>
  );
}

/** What actions remember of each viewer. They change it while they run. */
export function ViewerList({
  total,
  viewers,
  search,
  setSearch,
  ask,
}: ReturnType<typeof useViewerVariables>) {
  // Fewer viewers than the total, with no search, means that the service sent only some: 50 of
  // 3000, say. A search shortens the list too, so it doesn't count as cut. The search field stays
  // while it holds text, or a search with few results would take away the field it was typed in.
  const isCut = search === '' && viewers.length < total;
  if (total === 0) return null;
  return (
    <>
      <h3 className="ui-label">{t('Per-user')}</h3>
      {(isCut || search !== '') && (
        <input
          type="search"
          className="ui-input"
          aria-label={t('Search viewers')}
          placeholder={t('Search viewers')}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      )}
      {viewers.map(one => (
        <Viewer key={one.viewer} {...one} onChanged={ask} />
      ))}
      {isCut && <MutedText>{t('These viewers came last. Search to find anyone else.')}</MutedText>}
      {search !== '' && viewers.length === 0 && <MutedText>{t('No viewer has that name.')}</MutedText>}
    </>
  );
}
