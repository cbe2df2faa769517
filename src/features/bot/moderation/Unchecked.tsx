import { Notice, NoticeButton } from '../../../components/controls/index.ts';
import { useBot } from '../useBot.ts';
import { whyUnchecked } from './whyUnchecked.ts';

/** Says it where a filter is set, with the switch that ends it. */
export function Unchecked({ exempt }: { exempt: string }) {
  const { bot, patch } = useBot();
  const reason = whyUnchecked(bot, exempt);
  return (
    reason && (
      <Notice
        tone="warning"
        action={
          <NoticeButton isMain onClick={() => patch(reason.change)}>
            {reason.mend}
          </NoticeButton>
        }
      >
        {reason.text}
      </Notice>
    )
  );
}
