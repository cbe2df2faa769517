import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';

export interface TipsDeps {
  tips: { troubles(): { isOver: boolean; title: string; body: string }[] };
  t: Translate;
}

/** Services whose tips don't come in, or won't for much longer. */
export function checkTips({ tips, t }: TipsDeps, add: Add) {
  for (const { isOver, title, body } of tips.troubles()) {
    add(isOver ? 'fail' : 'warn', title, { detail: body, fix: openPage('platforms', t) });
  }
}
