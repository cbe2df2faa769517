/*
 * Pins the score of each kind of match, then how `best` picks by these scores and which spellings
 * `variants` offers. All of them are pure functions, so the expected values are exact.
 */
import { expect, it } from 'vitest';
import { best, normalize, score, variants } from './categoryMatch.ts';

it('finds the same game under another spelling, and nothing where none is close', () => {
  expect(normalize("Tom Clancy's Rainbow Six® Siege")).toBe('tom clancys rainbow six siege');
  // One shared word of three in total gives 20 + 40/3, rounded to 33. "ow" is too short to count
  // as a beginning.
  const cases: [query: string, name: string, score: number][] = [
    ['Pokémon', 'Pokemon', 100],
    ['pacman', 'Pac-Man', 95],
    ['mine', 'Minecraft', 80],
    ['Fall Guys', 'Guys Fall', 80],
    ['craft', 'Minecraft', 60],
    ['grand theft', 'theft auto', 33],
    ['ow', 'Owlboy', 0],
    ['GTA', 'Grand Theft Auto V', 0],
    ['?!', 'Fortnite', 0],
    ['ぷよぷよテトリス', 'ぷよぷよ テトリス', 95],
    ['ぷよぷよ', 'ふよふよ', 0],
    ['信長の野望14', '三國志14', 0],
  ];
  for (const [query, name, points] of cases) expect(score(query, name), `${query} / ${name}`).toBe(points);

  // All three score 80. The shorter name beats "Fortnite Creative", and "Fortress", equally long,
  // doesn't replace an earlier find.
  const list = ['Fortnite Creative', 'Fortnite', 'Fortress'].map((name, id) => ({ id: String(id), name }));
  expect(best('fort', list)).toEqual({ best: list[1], score: 80, confident: true });
  expect(best('craft', [{ id: '1', name: 'Minecraft' }])).toMatchObject({ score: 60, confident: false });
  for (const none of [[], undefined]) {
    expect(best('fort', none)).toEqual({ best: null, score: 0, confident: false });
  }
});

it('knows what else to search for', () => {
  // The normalized spelling differs only in case from the first one, so it is dropped.
  expect(variants('Pac-Man World')).toEqual(['Pac Man World', 'PacMan World', 'Pac']);
  expect(variants('Minecraft')).toEqual([]);
});
