import './pieces.css';
import type { ReactNode } from 'react';
import { t } from '../../../../i18n/index.ts';

interface QualityRowsProps {
  rows: readonly { name: string; value: string }[];
  /** Stands behind the bitrate. */
  speed?: ReactNode;
}

/** Recommended settings, as the streaming program lists them. */
export const QualityRows = ({ rows, speed }: QualityRowsProps) => (
  <dl className="guide-quality">
    {rows.map(({ name, value }) => (
      <div key={name}>
        <dt>{t(name)}</dt>
        <dd>
          {t(value)} {name === 'Bitrate' && speed}
        </dd>
      </div>
    ))}
  </dl>
);
