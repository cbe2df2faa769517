import type { Page } from 'playwright-core';

async function treeOf(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  const { nodes } = await devtools.send('Accessibility.getFullAXTree');
  await devtools.detach();
  return nodes;
}

/** By these names a screen reader calls buttons. */
export const buttonNames = async (page: Page) =>
  (await treeOf(page))
    .filter(({ role }) => ['button', 'ToggleButton'].includes(role?.value))
    .map(({ name }) => String(name?.value));

/** What a screen reader has been told of lately, and what nobody sees. */
export async function heard(page: Page) {
  const nodes = await treeOf(page);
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
