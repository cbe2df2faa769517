import { LABEL_SHOWN, LABEL_TEMPLATES, MAX_CUSTOM_LABELS, MAX_LABEL_TEXT } from '../labels.ts';
import { cut, isList, isObject, notFalse, strict, toText } from './rules.ts';
import { section } from './schema.ts';

/** A line of the streamer's own wording. */
export interface CustomLabel {
  /** Part of its overlay's address. */
  id: string;
  text: string;
  show: boolean;
}

export function sanitizeCustomLabels(value: unknown): CustomLabel[] | undefined {
  if (!isList(value)) return undefined;
  const labels = new Map<string, CustomLabel>();
  for (const item of value.slice(0, MAX_CUSTOM_LABELS)) {
    if (!isObject(item)) continue;
    const id = toText(item.id).toLowerCase();
    if (!/^[a-z0-9]{1,32}$/.test(id) || labels.has(id)) continue;
    labels.set(id, { id, text: cut(toText(item.text), MAX_LABEL_TEXT), show: notFalse(item.show) });
  }
  return [...labels.values()];
}

export const labels = section({
  overlay: {
    fontSize: 22,
    fontFamily: 'Nunito',
    textColor: '#ffffff',
    shadow: true,
    /** False shows values alone. */
    showLabelNames: true,
    animation: 'slide',
  },
  templates: LABEL_TEMPLATES,
  /** Which labels stand in the source that shows them all. */
  show: LABEL_SHOWN,
  custom: strict(sanitizeCustomLabels, []),
});
