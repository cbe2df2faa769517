import { Notice, NoticeButton } from '../controls/index.ts';
import type { Lack } from './standing.ts';

/** What is missing, one note for each with the way there. The first of them is the next thing to do. */
export const Lacks = ({ lacks }: { lacks: readonly Lack[] }) =>
  lacks.map(({ says, way }, index) => (
    <Notice
      key={says}
      tone="warning"
      action={
        way && (
          <NoticeButton isMain={index === 0} onClick={way.go}>
            {way.label}
          </NoticeButton>
        )
      }
    >
      {says}
    </Notice>
  ));
