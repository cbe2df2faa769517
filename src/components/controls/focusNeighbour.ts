/**
 * For a button that removes its own item of a list: the same button of the next item takes the focus, else of the one
 * before. Otherwise a keyboard user would be thrown back to the top of the page.
 */
export function focusNeighbour(button: HTMLButtonElement) {
  const item = button.closest('li');
  const place = [...(item?.querySelectorAll('button') ?? [])].indexOf(button);
  const other = item?.nextElementSibling ?? item?.previousElementSibling;
  other?.querySelectorAll('button')[place]?.focus();
}
