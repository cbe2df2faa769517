import type { AlertBox, AlertLook } from '#shared/alertRules.ts';
import type { AlertVariant } from '#shared/settings/alertBox.ts';
import { editedLook } from '../../../../components/look/index.ts';

/** Tied to the look of every alert, or to what the edited rule does differently. */
export const { Edited, useEdited } = editedLook<AlertLook>();

/** What the cards that aren't about the look alone are given. */
export interface BoxProps {
  box: AlertBox;
  changeBox: (fields: Partial<AlertBox>) => void;
}
export interface RuleProps {
  rule: AlertVariant;
  changeRule: (fields: Partial<AlertVariant>) => void;
}
