/** The first letter of somebody's name. */
export const InitialAvatar = ({ name }: { name: string }) => (
  <span className="team-face" translate="no" aria-hidden="true">
    {([...name][0] ?? '?').toUpperCase()}
  </span>
);
