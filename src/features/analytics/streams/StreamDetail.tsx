/*
 * Shows one stream under a fixed head, with its contents split into tabs. StreamDetail holds which
 * tab is open, looks its component up in DRAWN and passes all of its own props on. Each tab also
 * gets onTab, so it can send the reader to another one. For a rebuilt stream a note under the tabs
 * other than the summary says what wasn't recorded.
 */
import './detail.css';
import { useState } from 'react';
import type { AfterStreamReport } from '#shared/contract/relayReport.ts';
import { SegmentedControl } from '../../../components/controls/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import type { Stream } from '../stream.ts';
import type { UsualPace } from '../usualPace.ts';
import { ChatTab } from './chat/ChatTab.tsx';
import { MomentsTab } from './moments/MomentsTab.tsx';
import { PeopleTab } from './people/PeopleTab.tsx';
import { PlatformsTab } from './platforms/PlatformsTab.tsx';
import type { StreamVideo } from './rows.ts';
import { StreamHead } from './StreamHead.tsx';
import { SummaryTab } from './summary/SummaryTab.tsx';

export interface StreamDetailProps {
  stream: Stream;
  video: StreamVideo | null;
  /** How the simulcast went. */
  report: AfterStreamReport | null;
  /** The stream before it. */
  before: Stream | null;
  /**
   * Null where there is nothing to compare with, so whatever reads it has to do without.
   */
  usual: UsualPace | null;
  /** The app wasn't there: only chat and the video are known. */
  isRebuilt?: boolean;
  /** Its record is another one now. */
  onChanged?: () => void;
}

/**
 * Sets the order of the tabs. "as const" keeps the values as literals, from which DetailTab is
 * made.
 */
const TABS = [
  { value: 'summary', label: msg('Summary') },
  { value: 'chat', label: msg('Chat') },
  { value: 'moments', label: msg('Moments') },
  { value: 'people', label: msg('People') },
  { value: 'platforms', label: msg('Platforms') },
] as const;
/**
 * Follows TABS by itself: a tab added there must get an entry in DRAWN too, or the lookup by tab
 * no longer type-checks.
 */
export type DetailTab = (typeof TABS)[number]['value'];

/**
 * The components share one set of props, because the one that is picked gets StreamDetail's props
 * and onTab.
 */
const DRAWN = {
  summary: SummaryTab,
  chat: ChatTab,
  moments: MomentsTab,
  people: PeopleTab,
  platforms: PlatformsTab,
};

/** All that is known of one stream. */
export function StreamDetail(props: StreamDetailProps) {
  // Stays when the props change, so stepping to another stream keeps the open tab unless a parent
  // mounts this anew.
  const [tab, setTab] = useState<DetailTab>('summary');
  // The capital letter matters: JSX would take a lower-case name for an HTML element. The key on
  // the tab's wrapper mounts the content anew at each change, so state inside a tab is lost when
  // it is left.
  const Content = DRAWN[tab];
  return (
    <>
      <StreamHead {...props} />
      <SegmentedControl
        ariaLabel={t('Parts of this stream')}
        value={tab}
        options={TABS.map(({ value, label }) => ({ value, label: t(label) }))}
        onChange={setTab}
      />
      <div className="stream-tab" key={tab}>
        <Content {...props} onTab={setTab} />
        {props.isRebuilt && tab !== 'summary' && (
          <p className="sd-hint">
            {t(
              "Rebuilt from your chat history: mod actions, text-to-speech and connection drops weren't recorded for this stream.",
            )}
          </p>
        )}
      </div>
    </>
  );
}
