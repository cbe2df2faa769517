/*
 * Draws the card that stands where a page has no stream to tell of yet. FirstStream takes its
 * words and points from the caller and sets them beside Example, a fixed drawing made from the
 * SAMPLE constants. The drawing is inert and hidden from screen readers, so the one control here
 * is the button that opens the home tab.
 */
import './firstStream.css';
import { ChartColumn, type LucideIcon, Radio } from 'lucide-react';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';

/**
 * Drawn twice: as it stands for the line, and with V80H0Z added, which drops to the bottom edge
 * and closes the shape under it.
 */
const SAMPLE_LINE = 'M0 74C40 70 60 66 90 58S150 54 180 40 240 30 270 18 300 10 320 6';
/**
 * Each step adds a tenth of opacity to a base of 0.12, so 0 gives 0.12 and 8 gives 0.92. A 9 would
 * already pass 1.
 */
const SAMPLE_SHADES = [1, 3, 0, 2, 5, 7, 6, 0, 2, 1, 3, 6, 8, 5, 1, 0, 2, 4, 5, 8, 7];
/**
 * Widths in percent that also serve as React keys, so no two may be equal. Opacity falls by place:
 * 0.75, 0.55, 0.35.
 */
const SAMPLE_BARS = [92, 64, 38];

/** What the page will look like. It says nothing. */
const Example = () => (
  <div className="first-example" aria-hidden="true" inert>
    <span>{t('Example')}</span>
    <svg viewBox="0 0 320 80" preserveAspectRatio="none" aria-hidden="true">
      <path d={`${SAMPLE_LINE}V80H0Z`} />
      <path d={SAMPLE_LINE} />
    </svg>
    <div>
      <div className="first-squares">
        {SAMPLE_SHADES.map((shade, index) => (
          <i key={index} style={{ opacity: 0.12 + shade / 10 }} />
        ))}
      </div>
      <div className="first-bars">
        {SAMPLE_BARS.map((width, index) => (
          <i key={width} style={{ width: `${width}%`, opacity: 0.75 - index * 0.2 }} />
        ))}
      </div>
    </div>
  </div>
);

interface FirstStreamProps {
  title: string;
  body: string;
  /**
   * The text is the React key of its line, so two points must not share one.
   */
  points: readonly { icon: LucideIcon; text: string }[];
}

/** In place of a page that has nothing to tell before the first stream. */
export const FirstStream = ({ title, body, points }: FirstStreamProps) => (
  <section className="ui-card first-stream">
    <div>
      <span className="first-sign">
        <ChartColumn size={22} aria-hidden="true" />
      </span>
      <h2>{title}</h2>
      <p>{body}</p>
      <ul>
        {points.map(({ icon: Icon, text }) => (
          <li key={text}>
            <Icon size={16} aria-hidden="true" /> {text}
          </li>
        ))}
      </ul>
      <button type="button" className="ui-btn" onClick={() => openTab('home')}>
        <Radio size={15} aria-hidden="true" />
        {t('Go live')}
      </button>
    </div>
    <Example />
  </section>
);
