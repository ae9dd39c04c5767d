import type { LayerRole } from "./layerRoles";

/*
 * Keywords of layer and block names in Greek, Greek in Latin letters, English, French, German and Spanish. Names are
 * lower-cased before they are tested, as they stand first and then without their accents. Where a common word holds
 * another one's keyword (a window "θυρ", a drawing "win", an island "land", plumbing "αυλ", air conditioning "κλιμ",
 * parking "σταθμ"), it is left out there.
 */
export const WARDROBE_RX = /wardrobe|closet|ντουλ|garderob|armario/i;
export const KITCHEN_RX = /kitchen|κουζ|πάγκ|παγκ|counter|worktop|cabinet/i;
export const DOOR_RX =
  /door|porta|portes|πορτ|(?<!παρ[αά])θυρ|(?<!para)th[yi]r|a-door|tür|puerta|(?<![a-z])kap[ıi](lar)?(?![a-zı])/i;
export const WINDOW_RX =
  /window|(?<![a-z])wins?(?![a-z])|παρ[αά]θ|parath|κουφ|kouf|fenetre|fenster|ventana|a-glaz|glaz/i;
export const COLUMN_RX = /column|col\b|cols|υποστ|ypost|κολων|κολόν|kolon|kolwn|(?<![a-z])pilar|stütze|στυλ/i;
export const FURN_RX = /furn|επιπλ|epipl|mobil|möbel|a-furn/i;
export const FIXT_RX = /sanit|plumb|υδρ|wc|bath|fixt|a-flor-fixt|είδη/i;

/** In the order in which a layer name is tested; the first match decides. */
export const LAYER_KEYWORDS: readonly { role: LayerRole; confidence: number; pattern: RegExp; except?: RegExp }[] = [
  { role: "dimension", confidence: 0.8, pattern: /dim|διαστ|cota|maß|a-anno-dims/i },
  { role: "level", confidence: 0.65, pattern: /level|υψομ|υψόμ|στάθμ(?!ευ)|σταθμ(?!ε[υύ])|elev|niveau|höhe|spot/i },
  { role: "pergola", confidence: 0.7, pattern: /pergol|περγκ|πέργκ|σκιαστ|σκίαστ|shade|canopy|στέγαστρ|στεγαστρ/i },
  { role: "chimney", confidence: 0.7, pattern: /chimn|καμιν|καπν|τζακ.?αγωγ|flue/i },
  { role: "skylight", confidence: 0.7, pattern: /skylight|φεγγ|rooflight|lichtkuppel/i },
  { role: "pool", confidence: 0.75, pattern: /pool|πισιν|πισίν|piscin/i },
  { role: "planter", confidence: 0.65, pattern: /planter|ζαρντ|παρτερ|παρτέρ|flower.?bed|jardin/i },
  { role: "paving", confidence: 0.65, pattern: /paving|pavement|πλακοστ|πλακόστ|δαπεδ.?αυλ|patio|pflaster/i },
  {
    role: "fence",
    confidence: 0.65,
    pattern:
      /fence|περιφρ|περίφρ|perifr|μαντρ|mantr|σύρμα|συρμα|syrma|zaun|cl[oô]ture|boundary.?wall|outdoor|garden|landscape|yard|κήπ|κηπ|(?<!υδρ)αυλ/i,
  },
  { role: "parapet", confidence: 0.7, pattern: /parapet|στηθ|brüst|attika/i },
  { role: "railing", confidence: 0.7, pattern: /rail|κιγκλ|kigkl|κάγκελ|καγκελ|kagel|kagkel|handrail|guard/i },
  { role: "beam", confidence: 0.7, pattern: /beam|δοκ|poutre|träger|viga/i },
  { role: "wardrobe", confidence: 0.7, pattern: WARDROBE_RX },
  { role: "kitchen", confidence: 0.65, pattern: KITCHEN_RX, except: /kitchen.?(wall|text)/i },
  { role: "balcony", confidence: 0.75, pattern: /balc|μπαλκ(?!ον[οό]πορτ)|εξωστ|terrace|βεραντ|veranda|loggia/i },
  { role: "text", confidence: 0.7, pattern: /text|τext|κειμ|anno|label|ονομ|room|χωρ(?!ισ)|name|tag|a-anno/i },
  {
    role: "wall_partition",
    confidence: 0.75,
    pattern: /partition|χωρισ|interior|int.?wall|drywall|gyps|ελαφρ|a-wall-int|dryw/i,
  },
  {
    role: "wall",
    confidence: 0.8,
    pattern: /(^|[^a-z])(wall|walls|toix|toixoi|τοιχ|φερ|mur|wand|pared|a-wall|arch.?wall|ext.?wall|exterior|bearing)/i,
    // The foundation, which is drawn along the faces of the walls on it.
    except: /stem.?wall/i,
  },
  // What holds both is read as windows: those with a door's swing still become doors.
  { role: "door", confidence: 0.8, pattern: DOOR_RX, except: /window|παρ[αά]θ|parath|fenster|fenetre|ventana/i },
  { role: "window", confidence: 0.8, pattern: WINDOW_RX },
  { role: "column", confidence: 0.7, pattern: COLUMN_RX },
  { role: "stair", confidence: 0.7, pattern: /stair|σκαλ|skal|κλιμ(?!ατισ)|klimak|escal|treppe/i },
  { role: "furniture", confidence: 0.7, pattern: FURN_RX },
  { role: "fixture", confidence: 0.6, pattern: FIXT_RX },
  { role: "hatch", confidence: 0.7, pattern: /hatch|διαγρ|patt|fill/i },
  { role: "axis", confidence: 0.7, pattern: /axis|axes|άξον|grid|κανν|center|cl\b/i },
  {
    role: "site",
    confidence: 0.6,
    pattern: /site|οικοπ|terrain|topo|(?<!is)land|περιβ|plot|(?<![a-z])lots?(?![a-z])|fence|περίφρ/i,
  },
  { role: "roof", confidence: 0.6, pattern: /roof|στεγ|steg|dach|toit/i },
  { role: "slab_edge", confidence: 0.6, pattern: /slab|πλακ|floor.?edge|dalle/i },
];

/**
 * What else Greek offices call their layers: by the material, or in Latin letters. Tested, without accents, once no
 * other keyword has matched.
 */
export const GREEK_LAYER_KEYWORDS: readonly (readonly [LayerRole, RegExp])[] = [
  ["dimension", /diast/],
  ["level", /stathm(?!e[uy])|ypsom/],
  ["pergola", /περγολ/],
  ["railing", /κουπαστ/],
  ["pool", /pisin/],
  ["beam", /(^|[^a-z])dok(o[is]|ari)/],
  ["wardrobe", /ερμαρ|nto[uy]lap/],
  ["kitchen", /ko[uy]zin/],
  ["balcony", /mpalk|balkon|exost|[bv]erant|ημιυπαιθ/],
  ["text", /keimen|onoma|γραμματ|grammat|τιτλ|titlo|εμβαδ|emvad/],
  ["wall_partition", /γυψοσ|xoris|xwris/],
  ["wall", /τουβλ|to[uy][bv]l|πλινθοδ|toic?h[oi]/],
  ["window", /υαλο[σπ]|[iy]alos|τζαμι|tzami|βιτριν|[bv]itrin|koyf/],
  ["column", /μπετ|mpeto|σκυροδ|ipost/],
  ["fixture", /υγιειν|[iy]gi?ein|λουτρ|εξοπλισ/],
  ["hatch", /γραμμοσκ|γεμισμ/],
  ["site", /oikop|τοπογρ|σταθμευ|φυτ|δεν[δτ]ρ|πρασιν/],
];
