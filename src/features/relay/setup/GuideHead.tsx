import { t } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { type Crumb, SetupHeader, type StepNumber } from './frame/index.ts';
import { sourceName, stepTable } from './steps.ts';
import type { Flow } from './useFlow.ts';

/** The choice of where the stream is sent from stands in the dialog of the platforms. */
export const chooseWhere = () => tell('sendaro:open-connections', { platform: 'stream' });

/** How the guide is left: back to the overview, or for now. */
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
  flow: Flow;
  step: StepNumber;
  /** Back to the overview, for whoever came from there. */
  crumb?: Crumb;
  onClose?: () => void;
  /** Back to what the streamer streams with; missing where that isn't asked yet. */
  onApp?: () => void;
}

/** Where the streamer is, and what was chosen on the way here. */
export function GuideHead({ flow: { status, isCloud }, step, crumb, onClose, onApp }: GuideHeadProps) {
  const from = {
    what: t('Sent from'),
    value: isCloud ? 'Sendaro Cloud' : t('This PC'),
    title: t('Change where your stream is sent from'),
    onClick: chooseWhere,
  };
  const app = onApp && {
    what: t('App'),
    value: sourceName(status),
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
