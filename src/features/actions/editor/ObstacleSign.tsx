import { TriangleAlert } from 'lucide-react';

/** Beside the name of what is closed: opened, it says the same in full. */
export const ObstacleSign = ({ text }: { text: string }) => (
  <span className="part-alert" role="img" aria-label={text} title={text}>
    <TriangleAlert size={14} aria-hidden="true" />
  </span>
);
