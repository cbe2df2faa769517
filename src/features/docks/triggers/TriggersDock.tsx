/*
 * Puts the page together: a card with the main switch, then the webhooks, the events and the
 * simulator. No state is passed down. The webhook and event cards call useTriggers themselves, so
 * what they have in common with the switch is the 'triggers' setting, and a webhook added in one
 * card can be linked in the next.
 */
import './triggers.css';
import { SectionCard, TogglePill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { ActionsCard } from './ActionsCard.tsx';
import { EventsCard } from './EventsCard.tsx';
import { SimulatorCard } from './SimulatorCard.tsx';
import { Tokens } from './Tokens.tsx';
import { useTriggers } from './useTriggers.ts';

/** The older webhooks: what they call, and when. What the main window calls actions is another thing. */
export default function TriggersDock() {
  // The switch passes only enabled, which change merges into the stored setting, so the lists of
  // webhooks and events stay as they are.
  const { triggers, change } = useTriggers();
  return (
    <>
      <SectionCard
        title={t('Webhooks')}
        action={
          <TogglePill
            label={t('Enabled')}
            checked={triggers.enabled}
            onChange={enabled => change({ enabled })}
          />
        }
        hintInline={t(
          'A webhook tells another program that something happened. Events say when: link them to webhooks below.',
        )}
      >
        <p className="sd-hint">
          {t('Use these in their URLs:')} <Tokens names={['nickname', 'coins', 'giftName']} />
        </p>
      </SectionCard>
      <ActionsCard />
      <EventsCard />
      <SimulatorCard />
    </>
  );
}
