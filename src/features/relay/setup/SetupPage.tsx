import '../relay.css';
import { useState } from 'react';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { Skeleton } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { CloudBlocker } from '../cloud/CloudBlocker.tsx';
import { WhereCard } from '../cloud/WhereCard.tsx';
import { AddPlatformDialog } from '../destinations/AddPlatformDialog.tsx';
import { OfflineBanner } from '../OfflineBanner.tsx';
import { type RelayState, useRelay } from '../state/useRelay.ts';
import { ToolsDownloadBanner } from '../ToolsDownloadBanner.tsx';
import type { Screen } from './cloud/cloudFlow.ts';
import { SetupWizard } from './cloud/SetupWizard.tsx';
import { SiteLinkCatcher } from './cloud/SiteLinkCatcher.tsx';
import type { StepNumber } from './frame/index.ts';
import { HeadAction } from './GuideHead.tsx';
import { PcSetupGuide } from './pc/PcSetupGuide.tsx';
import { SetupOverview, type SetupPart } from './SetupOverview.tsx';
import { firstOpenStep, sourceName } from './steps.ts';
import { ingestWording } from './test/index.ts';
import type { Part } from './useParts.ts';
import { useKnownSource } from './useSource.ts';

/** The choice of where the stream is sent from stands in the dialog of the platforms. */
const chooseWhere = () => tell('sendaro:open-connections', { platform: 'stream' });

/** Where a guide begins that is opened for one part; `startPart` is this PC's, `open` the cloud's. */
const BEGINNINGS: Record<SetupPart, { step: StepNumber; startPart: Part | 0; open: Screen }> = {
  platforms: { step: 1, startPart: 0, open: 'platforms' },
  app: { step: 2, startPart: 1, open: 'source' },
  update: { step: 2, startPart: 0, open: 'install' },
  test: { step: 2, startPart: 3, open: 'test' },
};

/** Only OBS has a screen for the test alone. */
const screenFor = ({ open }: { open: Screen }, status: FullRelayStatus): Screen =>
  open === 'test' && ingestWording(status).kind !== 'obs' ? 'connect' : open;

interface GuideProps {
  relay: RelayState;
  part: SetupPart | null;
  onAdd: (platform: string) => void;
  onClose?: () => void;
  /** Back to the overview, where there is one. */
  onBack?: () => void;
}

function Guide({ relay, part, onAdd, onClose, onBack }: GuideProps) {
  const { status, isCloud, settings, link } = relay;
  const begins = part && BEGINNINGS[part];
  const [chosen, setStep] = useState<StepNumber | null>(begins?.step ?? null);
  if (!status) return <Skeleton />;
  // What is still to do when the guide opens, and not what is left while the streamer reads it.
  const step = chosen ?? firstOpenStep(status, isCloud);
  if (chosen === null) setStep(step);
  const guide = {
    ...{ relay, step, setStep, onAdd, onClose, onSentFrom: chooseWhere },
    crumb: onBack && {
      ...{ label: t('Your setup'), onClick: onBack },
      title: part === 'platforms' ? t('Platforms') : sourceName(status),
    },
  };
  if (isCloud) {
    return (
      <SiteLinkCatcher cloudUrl={link?.url ?? ''}>
        <OfflineBanner relay={relay} />
        <SetupWizard {...guide} open={begins ? screenFor(begins, status) : undefined} />
      </SiteLinkCatcher>
    );
  }
  return (
    <>
      <OfflineBanner relay={relay} />
      {settings.enabled && !status.toolsPresent && <ToolsDownloadBanner status={status} />}
      <PcSetupGuide {...guide} startPart={begins?.startPart} />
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
  const [part, setPart] = useState<SetupPart | null>(null);
  const [pick, setPick] = useState<string | null>(null);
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
  return (
    <div className="sd-stack">
      {change && part === null ? (
        <SetupOverview relay={relay} onOpen={setPart} onSentFrom={chooseWhere} onClose={onClose} />
      ) : (
        <Guide
          key={`${part} ${relay.isCloud}`}
          {...{ relay, part, onClose }}
          onAdd={setPick}
          onBack={change ? () => setPart(null) : undefined}
        />
      )}
      <AddPlatformDialog relay={relay} pick={pick} onClose={() => setPick(null)} />
    </div>
  );
}
