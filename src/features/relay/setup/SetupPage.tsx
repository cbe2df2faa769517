/*
 * Leads through the relay setup on one page, which shows one of three views. Until the relay's
 * state is ready, only the cards for choosing and unblocking the place appear; after that comes
 * either the overview of an earlier setup or the guide. SetupPage holds the opened part and the
 * picked platform and passes both down, while OpenGuide turns the part into the screen on which
 * the guide opens. The dialog for a picked platform is drawn beside both ready views.
 */
import '../relay.css';
import { useState } from 'react';
import { Skeleton } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { CloudBlocker } from '../cloud/CloudBlocker.tsx';
import { WhereCard } from '../cloud/WhereCard.tsx';
import { AddPlatformDialog } from '../destinations/AddPlatformDialog.tsx';
import { OfflineBanner } from '../OfflineBanner.tsx';
import { type RelayState, useRelay } from '../state/useRelay.ts';
import { ToolsDownloadBanner } from '../ToolsDownloadBanner.tsx';
import { Guide } from './Guide.tsx';
import { chooseWhere, HeadAction } from './GuideHead.tsx';
import { SetupOverview, type SetupPart } from './SetupOverview.tsx';
import type { Screen } from './screens.ts';
import { sourceName } from './steps.ts';
import { useKnownSource } from './useSource.ts';

/** Where the guide begins that is opened for one part. */
const BEGINNINGS: Record<SetupPart, Screen> = {
  platforms: 'platforms',
  app: 'source',
  update: 'install',
  test: 'test',
};

interface OpenGuideProps {
  relay: RelayState;
  part: SetupPart | null;
  onAdd: (platform: string) => void;
  onClose?: () => void;
  /** Back to the overview, where there is one. */
  onBack?: () => void;
}

function OpenGuide({ relay, part, onAdd, onClose, onBack }: OpenGuideProps) {
  const { status, isCloud, settings } = relay;
  // The relay can be ready before its status is here, and everything below reads fields of the
  // status.
  if (!status) return <Skeleton />;
  // Without a way back there is no crumb at all. Only the platforms part has a title of its own:
  // app, update and test all show the name of the source.
  const crumb = onBack && {
    label: t('Your setup'),
    onClick: onBack,
    title: part === 'platforms' ? t('Platforms') : sourceName(status),
  };
  return (
    <>
      <OfflineBanner relay={relay} />
      {!isCloud && settings.enabled && !status.toolsPresent && <ToolsDownloadBanner status={status} />}
      <Guide
        relay={relay}
        onAdd={onAdd}
        onClose={onClose}
        crumb={crumb}
        open={part ? BEGINNINGS[part] : undefined}
      />
    </>
  );
}

export interface SetupPageProps {
  onClose?: () => void;
  /** The streamer has set up before, and begins with an overview. */
  change?: boolean;
}

/** The whole way from nothing to a first stream, and later all that was chosen on it. */
export default function SetupPage({ onClose, change = false }: SetupPageProps) {
  const relay = useRelay();
  // Null means no part was opened: the overview shows if change is set, otherwise the guide, which
  // then gets no opening screen.
  const [part, setPart] = useState<SetupPart | null>(null);
  // Set by the guide's onAdd and handed to the dialog; closing the dialog puts it back to null.
  const [pick, setPick] = useState<string | null>(null);
  // Has to stay above the early return, since React needs the same hooks in the same order on each
  // render.
  useKnownSource(relay);
  if (relay.stands !== 'ready') {
    return (
      <div className="sd-stack">
        <WhereCard relay={relay} />
        <CloudBlocker relay={relay} />
        <HeadAction onClose={onClose} />
      </div>
    );
  }
  // The guide's key joins part and isCloud, so a change of either, say from "app true" to "app
  // false", mounts a new guide and drops the state the old one held.
  return (
    <div className="sd-stack">
      {change && part === null ? (
        <SetupOverview relay={relay} onOpen={setPart} onSentFrom={chooseWhere} onClose={onClose} />
      ) : (
        <OpenGuide
          key={`${part} ${relay.isCloud}`}
          relay={relay}
          part={part}
          onClose={onClose}
          onAdd={setPick}
          onBack={change ? () => setPart(null) : undefined}
        />
      )}
      <AddPlatformDialog relay={relay} pick={pick} onClose={() => setPick(null)} />
    </div>
  );
}
