import type { Page } from 'playwright-core';

/** What a screen reader has been told of lately, and what nobody sees. */
export async function heard(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  const { nodes } = await devtools.send('Accessibility.getFullAXTree');
  await devtools.detach();
  const byId = new Map(nodes.map(node => [node.nodeId, node]));
  const textIn = (id: string): string[] => {
    const { role, name, childIds = [] } = byId.get(id)!;
    return role?.value === 'StaticText' ? [String(name?.value)] : childIds.flatMap(textIn);
  };
  return nodes
    .filter(
      ({ properties, role }) => role?.value === 'generic' && properties?.some(({ name }) => name === 'live'),
    )
    .flatMap(({ nodeId }) => textIn(nodeId));
}
