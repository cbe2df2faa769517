/** The accessible name of a control that stands in each row of a list: "Duplicate: Raid shoutout". */
export const withName = (label: string, name: string) => (name.trim() ? `${label}: ${name}` : label);
