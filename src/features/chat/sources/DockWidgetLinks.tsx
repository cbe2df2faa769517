/*
 * Offers a fold-out item, closed at first, with an address to copy for each widget. It builds no
 * address itself: the keys of `widgets` go to `urlOf`, and the values are labels that are
 * translated when drawn.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { CopyUrlRow } from '../../../components/look/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';

interface DockWidgetLinksProps {
  /** By the name that its address carries. */
  widgets: Readonly<Record<string, string>>;
  /**
   * Gets a key of `widgets`, never the label, so an address doesn't depend on the language.
   */
  urlOf: (widget: string) => string;
}

/** Each widget of the dashboard by itself. */
export function DockWidgetLinks({ widgets, urlOf }: DockWidgetLinksProps) {
  const [open, setOpen] = useState(false);
  return (
    <li>
      <button type="button" className="source-more" aria-expanded={open} onClick={() => setOpen(!open)}>
        {t('Single-widget URLs')} · {t('1 widget per browser source')}
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </button>
      <Collapse show={open}>
        <ul>
          {Object.entries(widgets).map(([widget, label]) => (
            <CopyUrlRow key={widget} label={t(label)} url={urlOf(widget)} />
          ))}
        </ul>
      </Collapse>
    </li>
  );
}
