/**
 * The words of the built-in censor list. Forms are spelled out, since the matcher doesn't know that a word doubles
 * its last letter. A filter can only name what it removes.
 */
import type { CensorRule } from './censor.ts';

/** What "replace" mode says instead, and the words that it stands for. */
const MILD: Record<string, string> = {
  frick: 'fuck fck fuk fuq phuck',
  fricks: 'fucks',
  fricked: 'fucked',
  fricking: 'fucking fuckin fking fkn effing',
  fricker: 'fucker fuckers fuckface fuckhead fuckwit fucktard',
  'mess up': 'fuckup fuckups',
  'what the heck': 'wtf wth',
  'for goodness sake': 'ffs',
  'go away': 'fuckoff gtfo',
  hush: 'stfu',
  'mother lover': 'motherfucking mofo',
  shoot: 'shit shite shyte',
  shoots: 'shits',
  messy: 'shitty shittier shittiest',
  messing: 'shitting',
  mess: 'shitshow shitstorm shithole shitholes',
  nonsense: 'bullshit bullshitting bullcrap horseshit dogshit dumbshit chickenshit',
  bonkers: 'batshit apeshit',
  boatload: 'shitload shitloads shitton shittons',
  drunk: 'shitfaced',
  'silly post': 'shitpost shitposts shitposting',
  meanie: 'shithead shitheads shitbag shitface shitter shitlord',
  crud: 'crap',
  cruddy: 'crappy',
  witch: 'bitch biatch bich',
  witches: 'bitches',
  witching: 'bitching',
  witchy: 'bitchy',
  'son of a gun': 'sonofabitch',
  butt: 'ass arse',
  butts: 'asses arses',
  goof: 'asshat asshats asswipe asswipes assclown dumbass dumbasses jackass jackasses',
  jerk: 'asshole arsehole dipshit motherfucker dick dickhead dickface dickwad dickbag knobhead bellend wanker',
  jerks: 'assholes arseholes dipshits motherfuckers dicks dickheads wankers',
  awesome: 'badass badasses',
  'smarty pants': 'smartass smartasses',
  upset: 'butthurt',
  wimp: 'pussy pussies',
  rascal: 'bastard',
  rascals: 'bastards',
  darn: 'damn',
  darned: 'damned',
  'dang it': 'dammit damnit',
  'gosh darn': 'goddamn goddamned',
  'gosh darn it': 'goddammit goddamnit',
  heck: 'hell',
  dump: 'hellhole hellholes',
  jeez: 'jesuschrist',
  silly: 'moron morons idiot idiots imbecile imbeciles twat twats tosser tossers',
  'silly goose': 'douche douches douchebag douchebags',
  'ticked off': 'pissed',
  tick: 'piss pisses',
  ticking: 'pissing',
};

/** Words without a harmless version. */
const STARS = `
  cunt cunts cocksucker cocksuckers cocksucking dickpic dickpics dildo dildos penis penises
  vagina vaginas vulva clit clits clitoris labia testicle testicles ballsack nutsack boner boners
  tits titty titties boobies nipple nipples asscrack cameltoe
  slut sluts slutty whore whores whoring skank skanks skanky thot thots
  sexting porn porno pornhub hentai milf milfs gilf bukkake creampie gangbang gangbangs
  orgy orgies blowjob blowjobs handjob handjobs rimjob rimjobs footjob deepthroat fellatio cunnilingus masturbate
  masturbates masturbating masturbation jerkoff wank wanking fapping orgasm orgasms ejaculate ejaculating
  jizz cumming cumshot cumshots semen horny queef fisting camgirl camgirls
  hooker hookers prostitute prostitutes stripper strippers buttplug buttplugs strapon
  rape rapes rapist rapists molest molests molested molester molesting pedo pedos pedophile pedophiles paedo
  paedophile incest bestiality zoophile necrophilia
  nigger niggers nigga niggas jigaboo porchmonkey darkie slanteye zipperhead wetback wetbacks beaner beaners
  kike kikes yid yids raghead ragheads towelhead towelheads sandnigger paki pakis gyppo
  fag fags faggot faggots lesbo lesbos poofter poofters tranny trannies shemale shemales ladyboy
  retard retards retarded libtard spastic spaz spazzes mongoloid
  nazi nazis hitler
  pervert perverts perverted perv pervs pervy
  incel incels neckbeard soyboy cuck cucks cuckold
  crackhead crackheads methhead methheads cokehead cokeheads junkie junkies druggie druggies
  nutcase nutcases nutjob nutjobs schizo schizos
  kys kms killyourself
`;

/** The same, where a close spelling is an everyday word: simply, spicy, Bob, "con" in Spanish, a laugh in Brazil. */
const STARS_AS_WRITTEN = `
  simp simps spic spics boob boobs coon coons tard tards sex cock cocks cum cums anal anus raped raping jap japs gook
  gooks chink chinks threesome threesomes kkk
`;

const words = (text: string) => text.trim().split(/\s+/);

/** By the alphabet, as the page sorts every list that is edited: otherwise it would jump at the first click. */
export const cleanWords: CensorRule[] = [
  ...Object.entries(MILD).flatMap(([to, from]) => words(from).map(word => ({ from: word, to }))),
  ...words(STARS).map(word => ({ from: word, to: '****' })),
  ...words(STARS_AS_WRITTEN).map(word => ({ from: word, to: '****', blockSimilar: false as const })),
].sort((a, b) => (a.from < b.from ? -1 : 1));

const byWord = new Map(cleanWords.map(rule => [rule.from, rule]));

/** The streamer may have the same word with another sense of it. */
export function isBuiltIn({ from, to, blockSimilar }: CensorRule) {
  const known = byWord.get(from);
  return known !== undefined && known.to === to && known.blockSimilar === blockSimilar;
}

/** Everyday words of a language, which its viewers may write: "à plus tard", "hell" for bright, a laugh in Brazil. */
const SPARED: Readonly<Record<string, string>> = {
  de: 'hell dick ass jap japs',
  es: 'kms pedo pedos',
  fr: 'tard tards retard retards douche douches jap japs kms',
  it: 'arse kms',
  ja: 'shite',
  pl: 'paki pakis fuk',
  'pt-BR': 'kkk kms mofo',
};

export const sparedIn = (language: string) => new Set(words(SPARED[language] ?? ''));
