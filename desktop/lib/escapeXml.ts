const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};
/** Also for HTML, in texts and in attributes. */
export const escapeXml = (text: string) => text.replace(/[&<>"']/g, sign => ENTITIES[sign]!);
