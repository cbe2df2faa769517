/** Words that a webhook has filled in. */
export const Tokens = ({ names }: { names: readonly string[] }) => (
  <span translate="no" className="trigger-tokens">
    {names.map(name => (
      <code key={name}>{`{${name}}`}</code>
    ))}
  </span>
);
