const ALIASES = new Map([
  ['carousel', 'carrousel'],
  ['vroverlay', 'vrchat'],
  ['polls', 'poll'],
  ['label', 'labels'],
  ['vrdashboard', 'dashboard'],
  ['timers', 'timer'],
  ['events', 'eventlist'],
]);

/** Which page a query opens: "app" for the main window, "chat" for the chat overlay, "wheel" ... */
export function overlayKind(search: string): string {
  const query = new URLSearchParams(search);
  const view = query.get('view')?.toLowerCase() ?? '';
  const obs = query.get('obs')?.toLowerCase() ?? '';
  if (obs === '1' || obs === 'true') return 'chat';
  const kind = view || obs || 'app';
  return ALIASES.get(kind) ?? kind;
}
