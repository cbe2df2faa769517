import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { t } from '../../../i18n/index.ts';
import { type Crumb, SetupHeader, type StepNumber } from './frame/index.ts';
import { sourceName, stepTable } from './steps.ts';

/** How a guide is left: back to the overview, or for now. */
export function HeadAction({ crumb, onClose }: { crumb?: Crumb; onClose?: () => void }) {
  const leave = crumb?.onClick ?? onClose;
  return (
    leave && (
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={leave}>
        {crumb ? t('Done') : t('Finish later')}
      </button>
    )
  );
}

interface GuideHeadProps {
  status: FullRelayStatus | null;
  step: StepNumber;
  /** Back to the overview, for whoever came from there. */
  crumb?: Crumb;
  onClose?: () => void;
  /** Back to what the streamer streams with; missing where that isn't asked yet. */
  onApp?: () => void;
  sentFrom: string;
  onSentFrom: () => void;
}

/** Where the streamer is, and what was chosen on the way here. */
export function GuideHead(props: GuideHeadProps) {
  const { status, step, crumb, onClose, onApp, sentFrom, onSentFrom } = props;
  const from = {
    ...{ what: t('Sent from'), value: sentFrom },
    title: t('Change where your stream is sent from'),
    onClick: onSentFrom,
  };
  const app = onApp && {
    ...{ what: t('App'), value: sourceName(status) },
    title: t('Change what you stream with'),
    onClick: onApp,
  };
  return (
    <SetupHeader
      title={crumb ? (stepTable(status)[step - 1]?.title ?? crumb.title) : t('Set up your stream')}
      crumb={crumb}
      picks={app ? [app, from] : [from]}
      action={<HeadAction crumb={crumb} onClose={onClose} />}
    />
  );
}
