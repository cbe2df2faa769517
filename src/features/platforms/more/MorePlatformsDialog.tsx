import '../platforms.css';
import './more.css';
import { ArrowLeft } from 'lucide-react';
import { useId, useState } from 'react';
import type { TipServicesView } from '#shared/contract/tips.ts';
import { dialsOut, TIP_SERVICE_IDS, TIP_SERVICES, type TipService } from '#shared/tipServices.ts';
import { ConnectionStatePill, StatusPill } from '../../../components/controls/index.ts';
import { CloseButton, Modal } from '../../../components/layers/index.ts';
import { PlatformMark } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useViewFocus } from '../useViewFocus.ts';
import { feedWords } from './feedWords.ts';
import { TipServiceSetup } from './TipServiceSetup.tsx';
import { type DonationsConfig, useDonationsConfig } from './useDonationsConfig.ts';
import { WebhookSetup } from './WebhookSetup.tsx';

/** What the service's own page says, in a word. */
function ServicePill({ id, config }: { id: TipService; config: TipServicesView }) {
  if (!config[id].enabled) return null;
  if (dialsOut(id)) {
    const { state, label } = feedWords(id, config[id]);
    if (state !== 'connected') return <ConnectionStatePill state={state} label={label} />;
  } else if (!config[id].reached) {
    return <StatusPill>{config[id].tokenConfigured ? t('No tip yet') : t('No secret yet')}</StatusPill>;
  }
  return <StatusPill tone="success">{t('On')}</StatusPill>;
}

const Services = ({
  donations,
  onPick,
}: {
  donations: DonationsConfig;
  onPick: (id: TipService) => void;
}) => (
  <ul className="platforms-tiles">
    {TIP_SERVICE_IDS.map(id => {
      const { name } = TIP_SERVICES[id];
      return (
        <li key={id}>
          <button
            type="button"
            title={t('Set up {name} tips', { name })}
            data-to={id}
            onClick={() => onPick(id)}
          >
            <span aria-hidden="true">
              <PlatformMark platform={id} label={name} />
            </span>
            <span>
              <b translate="no">{name}</b>
              <span className="platforms-words">{t('Tips and alerts')}</span>
            </span>
            {donations.config && <ServicePill id={id} config={donations.config} />}
          </button>
        </li>
      );
    })}
  </ul>
);

function Content({ heading, onClose }: { heading: string; onClose: () => void }) {
  const donations = useDonationsConfig();
  const [picked, setPicked] = useState<TipService | null>(null);
  const name = picked && TIP_SERVICES[picked].name;
  useViewFocus(picked ?? 'list');
  return (
    <>
      <header className="platforms-head">
        {picked && (
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            data-to="list"
            onClick={() => setPicked(null)}
          >
            <ArrowLeft size={14} aria-hidden="true" />
            {t('Back')}
          </button>
        )}
        {picked && name && <PlatformMark platform={picked} label={name} size={28} />}
        <h2 id={heading}>{name ? t('{name} tips', { name }) : t('More platforms')}</h2>
        <CloseButton onClose={onClose} />
      </header>
      <div className="sd-stack platforms-service">
        {!picked ? (
          <>
            <p className="sd-hint">{t('Pick a tip service to get its tips as alerts.')}</p>
            <Services donations={donations} onPick={setPicked} />
          </>
        ) : dialsOut(picked) ? (
          <TipServiceSetup id={picked} donations={donations} />
        ) : (
          <WebhookSetup
            id={picked as Exclude<typeof picked, 'streamlabs' | 'streamelements'>}
            donations={donations}
          />
        )}
      </div>
    </>
  );
}

/** What the app connects to beside the platforms themselves. */
export default function MorePlatformsDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const heading = useId();
  return (
    <Modal open={open} onClose={onClose} labelledBy={heading} width={600}>
      <Content heading={heading} onClose={onClose} />
    </Modal>
  );
}
