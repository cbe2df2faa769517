/**
 * The words of the built-in censor list. Forms are spelled out, since the matcher doesn't know that a word doubles
 * its last letter. A filter can only name what it removes.
 */

/** What "replace" mode says instead, and the words that it stands for. */
const MILD: Record<string, string> = {
  fudge: 'fuck fuk fuq phuck',
  fudges: 'fucks',
  fudged: 'fucked',
  fudging: 'fucking fuckin fucken fking fkn effing',
  fudger: 'fucker fuckers fuckface fuckhead fuckwit fuckwits fucktard',
  'oh no': 'fuckup fuckups',
  'what the heck': 'wtf wth',
  'for goodness sake': 'ffs',
  'go away': 'fuckoff gtfo stfu',
  'mother lover': 'motherfucker motherfuckers motherfucking motherfuckin mofo',
  crud: 'crap shit shite shyte',
  cruds: 'craps shits',
  cruddy: 'crappy shitty shittier shittiest',
  crudded: 'crapped shitted shat',
  crudding: 'crapping shitting',
  nonsense: 'bullshit bullshitting bullcrap horseshit dogshit batshit apeshit',
  meanie: 'shithead shitheads shitbag shitface shitter shitstain shitlord',
  mess: 'shitshow shitstorm shithole shitholes',
  'silly post': 'shitpost shitposts shitposting',
  witch: 'bitch biatch bich',
  witches: 'bitches',
  witching: 'bitching bitchin',
  witchy: 'bitchy bitched',
  butt: 'ass arse azz',
  butts: 'asses arses',
  'butt head': 'asshat asshats asswipe asswipes assclown dumbass dumbasses jackass jackasses fatass',
  'big meanie': 'asshole assholes arsehole arseholes',
  'tough one': 'badass badasses hardass',
  'smarty pants': 'smartass smartasses',
  jerk: 'dick dickhead dickheads dickface dickwad dickweed dickbag prick pricks knobhead bellend wanker wankers',
  jerks: 'dicks',
  wimp: 'pussy pussies',
  rascal: 'bastard',
  rascals: 'bastards',
  darn: 'damn',
  darned: 'damned',
  'dang it': 'dammit damnit',
  'gosh darn': 'goddamn goddamned goddammit goddamnit',
  heck: 'hell',
  dump: 'hellhole hellholes',
  jeez: 'jesuschrist',
  goof: 'douche douches douchebag douchebags twat twats tosser tossers numbnuts',
  silly: 'moron morons idiot idiots imbecile imbeciles',
  'ticked off': 'pissed',
  tick: 'piss pisses',
  ticking: 'pissing',
};

/** Words without a harmless version. */
const STARS = `
  cunt cunts cunty cock cocks cocksucker cocksuckers cocksucking dickpic dickpics dildo dildos penis penises phallus
  vagina vaginas vulva vulvas clit clits clitoris labia testicle testicles ballsack nutsack scrotum boner boners
  tit tits titty titties boob boobs boobies nipple nipples areola anus anal asscrack 
  cameltoe pubes foreskin
  slut sluts slutty whore whores whoring skank skanks skanky thot thots 
  sex sexting sexcam porn porno porns pornhub hentai milf milfs gilf bukkake creampie gangbang gangbangs threesome
  orgy orgies blowjob blowjobs handjob handjobs rimjob rimjobs footjob deepthroat fellatio cunnilingus masturbate
  masturbates masturbating masturbation jerkoff wank wanking fapping fap orgasm orgasms ejaculate ejaculation
  ejaculating jizz cum cums cumming cumshot cumshots cumslut semen sperm horny hornier queef bdsm bondage fisting
  pegging camgirl camgirls hooker hookers prostitute prostitutes brothel stripper strippers upskirt
  buttplug buttplugs strapon onlyfans sodomy sodomize sodomise
  rape rapes raped raping rapist rapists molest molests molested molester molesting pedo pedos pedophile pedophiles
  paedo paedophile incest bestiality zoophile necrophilia
  nigger niggers nigga niggas coon coons jigaboo sambo porchmonkey darkie darky
  chink chinks gook gooks jap japs slanteye zipperhead spic spics wetback wetbacks beaner beaners
  kike kikes yid yids heeb raghead ragheads towelhead towelheads sandnigger camelfucker paki pakis gypo gyppo
  redskin redskins injun squaw dago polack
  fag fags faggot faggots faggy lesbo lesbos poofter poofters tranny trannies shemale shemales
  ladyboy sissyboy
  retard retards retarded tard tards libtard spastic spaz mongoloid 
  nazi nazis heil hitler kkk
  pervert perverts perverted perverting perv pervs pervy pervo
  simp simps incel incels neckbeard soyboy cuck cucks cuckold femoid
  crackhead crackheads methhead methheads cokehead cokeheads junkie junkies junky druggie druggies 
  nutcase nutcases nutjob nutjobs schizo schizos 
  kys killyourself neckyourself ropeyourself
`;

const words = (text: string) => text.trim().split(/\s+/);

export const cleanWords = [
  ...Object.entries(MILD).flatMap(([to, from]) => words(from).map(word => ({ from: word, to }))),
  ...words(STARS).map(word => ({ from: word, to: '****' })),
];
