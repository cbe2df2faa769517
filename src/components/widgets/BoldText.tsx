/** A sentence in which two asterisks stand around what the streamer clicks: "Click **Done**." */
export const BoldText = ({ children }: { children: string }) =>
  children.split('**').map((part, at) =>
    at % 2 === 1 ? (
      <strong key={at} className="sd-click">
        {part}
      </strong>
    ) : (
      part
    ),
  );
