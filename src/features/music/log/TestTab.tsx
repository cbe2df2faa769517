/*
 * Lays out the test page: current state and inspector share one column, the trial has the other,
 * and the event log follows both.
 */
import './test.css';
import { EventLogCard } from './EventLogCard.tsx';
import { InspectorCard } from './InspectorCard.tsx';
import { StateCard } from './StateCard.tsx';
import { TrialCard } from './TrialCard.tsx';

/** Why a viewer's song didn't go in. */
export default function TestTab() {
  return (
    <>
      <div className="panel-columns">
        <div>
          <StateCard />
          <InspectorCard />
        </div>
        <div>
          <TrialCard />
        </div>
      </div>
      <EventLogCard />
    </>
  );
}
