import { verbatim } from '#shared/msg.ts';

/** Tags that listeners give most often. */
export const GENRES: readonly string[] = verbatim(
  'rock, pop, metal, rap, hip-hop, trap, drill, country, folk, indie, alternative, punk, emo, hardcore, electronic, ' +
    'edm, house, deep house, tech house, techno, trance, hardstyle, dubstep, drum and bass, jungle, garage, breakcore, ' +
    'phonk, lo-fi, ambient, chillout, synthwave, vaporwave, hyperpop, disco, funk, soul, rnb, blues, jazz, swing, ' +
    'classical, opera, soundtrack, anime, j-pop, k-pop, city pop, vocaloid, reggae, dancehall, reggaeton, latin, salsa, ' +
    'bachata, cumbia, bossa nova, samba, afrobeats, amapiano, schlager, polka, bluegrass, americana, gospel, christian, ' +
    'worship, christmas, children, comedy, parody, meme, nightcore, industrial, gothic, darkwave, grunge, shoegaze, ' +
    'post-rock, post-punk, new wave, progressive rock, psychedelic, hard rock, classic rock, soft rock, pop punk, ska, ' +
    'heavy metal, thrash metal, death metal, black metal, doom metal, power metal, metalcore, deathcore, nu metal, ' +
    'grindcore, noise, experimental, spoken word, asmr, podcast, video game music, chiptune, singer-songwriter, acoustic',
).split(', ');
