import { isObject, isText, itemsOf, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';

/** Chat triggers were one per platform once; they are one type with a platform now. */
const PLATFORM_OF: Record<string, string> = {
  twitch_chat: 'twitch',
  tiktok_chat: 'tiktok',
  youtube_chat: 'youtube',
  any_chat: 'any',
};

function newId() {
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, '0');
  return `mig-${Date.now().toString(36)}-${random}`;
}

/** Actions call the viewer otherwise; all other tokens kept their names. */
const inNewWords = (text: unknown) => toText(text).replaceAll('{nickname}', '{user}');

function toAction(rule: Members, webhooks: unknown[], engineOn: boolean): Members {
  const linked = ((rule.actionIds ?? []) as unknown[])
    .map(id => webhooks.find(webhook => own(webhook, 'id') === id))
    .filter(isObject);
  const type = toText(rule.trigger);
  const platform = Object.hasOwn(PLATFORM_OF, type) ? PLATFORM_OF[type] : undefined;
  // What was switched off must not start firing after an update.
  const on = engineOn && rule.active !== false && linked.every(webhook => webhook.enabled !== false);
  return {
    id: newId(),
    name: linked[0]?.name || `Migrated: ${type || 'trigger'}`,
    enabled: on,
    triggers: [
      {
        id: newId(),
        type: platform || !type ? 'chat_contains' : type,
        params: { ...membersOf(rule.params), ...(platform && { platform }) },
        user: toText(rule.user),
        permission: 'everyone',
      },
    ],
    events: linked.map(webhook => ({
      id: newId(),
      type: 'http',
      method: isText(webhook.method) && webhook.method ? webhook.method.toUpperCase() : 'GET',
      url: inNewWords(webhook.url),
      body: inNewWords(webhook.body),
      headers: '{}',
    })),
  };
}

/**
 * Turns the older webhook triggers into actions, once. Answers whether the tree must be written. One that is damaged
 * stops all: the old lists are emptied here, and what it held would be gone.
 */
export function migrateLegacyTriggers(settings: Members): boolean {
  try {
    const { actions, triggers } = settings as Record<string, Members | undefined>;
    if (!actions || actions.migratedFromLegacyTriggers === true) return false;
    const webhooks = itemsOf(triggers?.actions);
    const rules = itemsOf(triggers?.events) as Members[];
    if (webhooks.length > 0 || rules.length > 0) {
      const made = rules.map(rule => toAction(rule, webhooks, triggers?.enabled !== false));
      actions.items = [...made, ...itemsOf(actions.items)];
      Object.assign(triggers!, { actions: [], events: [] });
      console.log(
        `[migrate] converted ${rules.length} legacy webhook trigger(s) into ${made.length} action(s)`,
      );
    }
    actions.migratedFromLegacyTriggers = true;
    return webhooks.length > 0 || rules.length > 0;
  } catch (error) {
    console.warn('[migrate] legacy trigger migration failed:', (error as Error).message);
    return false;
  }
}
