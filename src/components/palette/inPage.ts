import { msg } from '#shared/msg.ts';

/** Something on a page that a streamer may look for. `label` is a heading or a label there, word for word. */
export interface InPageRow {
  tab: string;
  label: string;
  kind: 'section' | 'setting';
}

const rows = (kind: InPageRow['kind'], tab: string, ...labels: string[]): InPageRow[] =>
  labels.map(label => ({ tab, label, kind }));

export const IN_PAGE_ROWS: readonly InPageRow[] = [
  ...rows('setting', 'language', msg('App language'), msg('Overlay language')),
  ...rows('section', 'streamerMode', msg('When to hide your private info'), msg('What gets hidden')),
  ...rows('section', 'about', msg('Something not working?'), msg('Diagnostics'), msg('Diagnostic logs')),
  ...rows('setting', 'about', msg('Keep logs for')),
];
