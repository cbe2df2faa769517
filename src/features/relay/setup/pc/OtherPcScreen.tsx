import { STREAM_STAYS_THERE } from '#shared/otherPc.ts';
import { t } from '../../../../i18n/index.ts';
import { switchTo } from '../../cloud/sendFrom.ts';
import { SetupStepBody } from '../frame/index.ts';
import type { Flow } from '../useFlow.ts';

/** No setting brings this PC the stream of an OBS on another one. */
export const OtherPcScreen = ({ flow: { relay } }: { flow: Flow }) => (
  <SetupStepBody
    title={t("This PC can't take your stream")}
    sub={t(STREAM_STAYS_THERE)}
    panel={
      <button type="button" className="ui-btn" onClick={() => void switchTo('cloud', relay)}>
        {t('Send from Sendaro Cloud')}
      </button>
    }
  />
);
