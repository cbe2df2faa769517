/*
 * Draws the docks page: a row of tabs, and under it either the grid of live widgets or one editor.
 * Which tab is open is local state, while which widgets are shown lives in the settings and so
 * outlasts the page. The lists of chat and events come in from outside and are handed on to the
 * widgets, so switching tabs doesn't create them anew. An editor is keyed by its tab, which makes
 * React start it afresh when another one is opened.
 */
import { type ReactNode, useState } from 'react';
import { SegmentedControl, TogglePill } from '../../components/controls/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { Editor, type EditorKey } from './editors/index.tsx';
import type { DockLists } from './lists.ts';
import { WIDGETS } from './widgets.tsx';

/**
 * Each value but 'docks' is the key of an editor, and the type holds it to that. An editor added
 * to EDITORS gets no tab until it has a row here.
 */
const TABS: readonly { value: 'docks' | EditorKey; label: string }[] = [
  { value: 'docks', label: msg('Docks') },
  { value: 'vroverlay', label: msg('Chat window') },
  { value: 'alertbox', label: msg('Alerts') },
  { value: 'customscenes', label: msg('Scene editor') },
  { value: 'tiktoklikes', label: msg('TikTok likes') },
  { value: 'carrousel', label: msg('Carousel') },
  { value: 'triggers', label: msg('Webhooks') },
];

/**
 * isTall || undefined leaves the data-tall attribute out altogether when the card isn't tall; a
 * plain false would be written as data-tall="false" and still match a [data-tall] selector.
 */
const DockCard = ({ title, isTall, children }: { title: string; isTall?: boolean; children: ReactNode }) => (
  <section className="ui-card dock-card" data-tall={isTall || undefined}>
    <h2 className="ui-section-title">{title}</h2>
    <div>{children}</div>
  </section>
);

/**
 * The pills switch widgets on and off, and the grid follows the setting they write. A pill sends
 * the whole widgets map with its one key changed, so the other choices are kept.
 */
function Widgets({ lists }: { lists: DockLists }) {
  const { updateNestedSetting } = useAppWindow();
  const { widgets } = useSetting('docks');
  // Filtering keeps the order of WIDGETS, so a widget switched off and on again returns to its old
  // place. The number left also sets the columns, held between 1 and 3: none shown gives 1, two
  // give 2, five give 3.
  const shown = WIDGETS.filter(({ key }) => widgets[key]);
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a look of its own. */}
      <div className="sd-toggle-pills" role="group" aria-label={t('Show')}>
        <span className="sd-hint">{t('Show')}</span>
        {WIDGETS.map(({ key, label }) => (
          <TogglePill
            key={key}
            label={t(label)}
            checked={widgets[key]}
            onChange={on => updateNestedSetting('docks', 'widgets', { ...widgets, [key]: on })}
          />
        ))}
      </div>
      <div className="dock-grid" style={{ '--columns': Math.min(3, Math.max(1, shown.length)) }}>
        {shown.length === 0 && (
          <p className="sd-hint sd-empty">{t('All widgets are off. Switch some on with the pills above.')}</p>
        )}
        {shown.map(({ key, title, Widget }) => (
          <DockCard key={key} title={t(title)} isTall={key === 'chat'}>
            <Widget lists={lists} />
          </DockCard>
        ))}
      </div>
    </>
  );
}

/** The whole page: widgets in a grid, and the editors behind their tabs. */
export function Docks({ lists, hasChatWindows }: { lists: DockLists; hasChatWindows: boolean }) {
  // Starts on the widgets each time the page is opened, as the open tab isn't saved.
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('docks');
  // Without chat windows only the 'vroverlay' tab goes; the other editors stay on offer.
  const tabs = TABS.filter(({ value }) => hasChatWindows || value !== 'vroverlay');
  return (
    <div className="docks">
      <header>
        <h1>{t('Sendaro Docks')}</h1>
        <SegmentedControl
          ariaLabel={t('Sendaro Docks')}
          value={tab}
          onChange={setTab}
          options={tabs.map(({ value, label }) => ({ value, label: t(label) }))}
        />
      </header>
      {tab === 'docks' ? (
        <Widgets lists={lists} />
      ) : (
        <main key={tab} className="dock-editor" data-editor={tab}>
          <Editor editor={tab} />
        </main>
      )}
    </div>
  );
}
