/** With it, and the trigger's own slug, another app may start the action. Pages see it only when it is made. */
export const newWebhookSecret = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('');
