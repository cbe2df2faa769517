import './triggers.css';
import { SectionCard, TogglePill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { ActionsCard } from './ActionsCard.tsx';
import { EventsCard } from './EventsCard.tsx';
import { SimulatorCard } from './SimulatorCard.tsx';
import { Tokens } from './Tokens.tsx';
import { useTriggers } from './useTriggers.ts';

/** The older webhooks: what they call, and when. */
export default function TriggersDock() {
  const { triggers, change } = useTriggers();
  return (
    <>
      <SectionCard
        title={t('Triggers module')}
        action={
          <TogglePill
            label={t('Enabled')}
            checked={triggers.enabled}
            onChange={enabled => change({ enabled })}
          />
        }
        hintInline={t('Actions say what to do. Events say when to do it. Link events to actions below.')}
      >
        <p className="sd-hint">
          {t('Use these in webhook URLs:')} <Tokens names={['nickname', 'coins', 'giftName']} />
        </p>
      </SectionCard>
      <ActionsCard />
      <EventsCard />
      <SimulatorCard />
    </>
  );
}
