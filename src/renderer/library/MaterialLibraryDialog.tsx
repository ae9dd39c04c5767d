/*
 * Lets the user search a catalogue of materials, fetch one and put it on a part of the scene.
 * useCatalogue supplies the items and what of them is on this machine, usePictures tells which
 * thumbnails failed, and both feed filterMaterials, whose result is shown page by page. A click on
 * a card goes to apply in useInstall, which fetches the set, refreshes the texture lists, hands
 * the set to onApplied and then closes the dialog. A fresh answer about the catalogue also makes
 * usePictures forget its failures.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import type { CatalogResult, TextureSet } from "../../shared/channels/library";
import { BUNDLED_LIBRARY } from "../../shared/library/bundledLibrary";
import { categoryName, LIBRARY_CATEGORIES } from "../../shared/library/categories";
import {
  isSharpEnough,
  type LibraryMaterial,
  type Resolution,
  SOURCE_NAMES,
} from "../../shared/library/libraryMaterial";
import { counted } from "../../shared/text/counted";
import { messageOf } from "../../shared/text/messageOf";
import { Busy, Wheel } from "../components/Busy";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { Check, Select, TextField } from "../components/controls";
import { LinkButton } from "../components/LinkButton";
import { Modal } from "../components/Modal";
import { refreshTextureSets } from "../graphics/libraryLists";
import { store } from "../store/store";
import { LibraryDownloadDialog } from "./LibraryDownloadDialog";
import styles from "./MaterialLibraryDialog.module.css";
import { filterMaterials, type LocalMaterials, type MaterialFilter, suggestCategory } from "./materialFilter";

interface MaterialLibraryDialogProps {
  /** What is to be dressed, as the user calls it. */
  targetLabel: string;
  /** Of the material that it wears. */
  currentName?: string;
  /**
   * Called when the user closes the dialog and also after a material has been put on.
   */
  onClose(): void;
  /**
   * Runs before onClose. The set may be of a lower resolution than the one chosen, if that could
   * not be fetched.
   */
  onApplied(set: TextureSet): void;
}

const PAGE = 60;

const SOURCES: readonly (readonly [MaterialFilter["source"], string])[] = [
  ["all", "όλες οι πηγές"],
  ["ambientcg", SOURCE_NAMES.ambientcg],
  ["polyhaven", SOURCE_NAMES.polyhaven],
];

const RESOLUTIONS: readonly (readonly [Resolution, string])[] = [
  ["1K", "1K (γρήγορο)"],
  ["2K", "2K"],
  ["4K", "4K"],
];

/** Finds one of thousands of free materials for a part of the scene, fetches it and puts it on. */
export function MaterialLibraryDialog({ targetLabel, currentName, onClose, onApplied }: MaterialLibraryDialogProps) {
  const { items, about, local, read } = useCatalogue();
  // The initializer runs once, so currentName decides just the category at the start. The user's
  // later choices are not overwritten when the name changes.
  const [filter, setFilter] = useState<MaterialFilter>(() => ({
    text: "",
    category: currentName ? suggestCategory(currentName) : "all",
    source: "all",
    onlyHere: false,
  }));
  // Tells a suggested category from a chosen one. If the dialog opened on a suggested "tiles",
  // typing "oak" moves the search to "all"; if the user clicked "tiles", typing stays within it.
  const [hasChosen, setChosen] = useState(false);
  const [pages, setPages] = useState(1);
  const [resolution, setResolution] = useState<Resolution>("2K");
  const [isDownloading, setDownloading] = useState(false);
  const pictures = usePictures(about);
  // Gets the local sets so that it can fall back on one of them when a fetch fails.
  const { busy, progress, apply } = useInstall(local, { resolution, targetLabel, onApplied, onClose });

  const found = useMemo(
    () => filterMaterials(items, filter, local, pictures.unseen),
    [items, filter, local, pictures.unseen],
  );
  // With 150 found, the first page shows 60 and the button names the other 90. At three pages the
  // slice reaches to 180, all 150 are shown and the button goes.
  const shown = found.slice(0, pages * PAGE);
  const change = (patch: Partial<MaterialFilter>) => {
    setFilter((before) => ({ ...before, ...patch }));
    // A new text, category or source begins again at the first page. The offline check is the one
    // change that carries onlyHere, and it keeps the number of pages.
    if (patch.onlyHere === undefined) setPages(1);
  };
  const title = `📚 Βιβλιοθήκη υλικών — για «${targetLabel}»`;
  return (
    <Modal label={title} className={styles.dialog} onClose={onClose}>
      <header className={styles.head}>
        <h2>{title}</h2>
        <Button
          small
          title="Ολόκληρη η βιβλιοθήκη (ή βασική επιλογή) στον δίσκο — προαιρετικό, με προειδοποίηση μεγέθους"
          onClick={() => setDownloading(true)}
        >
          ⬇ Λήψη βιβλιοθήκης offline…
        </Button>
        <Button tone="quiet" small onClick={onClose}>
          Κλείσιμο
        </Button>
      </header>
      <div className={styles.filters}>
        <TextField
          type="search"
          data-first
          value={filter.text}
          placeholder="Αναζήτηση (π.χ. travertine, white plaster, oak, κεραμίδι…)"
          aria-label="Αναζήτηση"
          // Words are looked for everywhere, unless the user himself has chosen where.
          onChange={({ target }) => change({ text: target.value, ...(!hasChosen && { category: "all" }) })}
        />
        <Select value={filter.source} options={SOURCES} aria-label="Πηγή" onChange={(source) => change({ source })} />
        <Select
          value={resolution}
          options={RESOLUTIONS}
          aria-label="Ανάλυση"
          title="Ανάλυση λήψης — 2K αρκεί για renders· 4K για πολύ κοντινά"
          onChange={(chosen) => setResolution(chosen)}
        />
        <Check
          checked={filter.onlyHere}
          title="Μόνο ενσωματωμένα ή ήδη κατεβασμένα υλικά (λειτουργούν χωρίς σύνδεση)"
          onChange={(onlyHere) => change({ onlyHere })}
        >
          διαθέσιμα offline ({Object.keys(local.installed).length})
        </Check>
        <span className={styles.count}>{counted(found.length, "αποτέλεσμα", "αποτελέσματα")}</span>
      </div>
      <Categories
        items={items}
        filter={filter}
        onChoose={(category) => {
          // A click on "όλα" counts as a choice too. Nothing sets this back while the dialog stays
          // mounted.
          setChosen(true);
          change({ category });
        }}
      />
      <div className={styles.found}>
        <About count={items.length} about={about} local={local} onRead={() => read(true)} />
        {found.length === 0 && <p className={styles.nothing}>Κανένα υλικό για αυτά τα κριτήρια.</p>}
        <div className={styles.materials}>
          {shown.map((item) => (
            <MaterialCard
              key={item.key}
              item={item}
              set={local.sets.get(item.key)}
              isReady={isReady(item, local, resolution)}
              isFailed={pictures.failed.has(item.key)}
              isBusy={item.key === busy}
              isLocked={busy !== null}
              onPicture={pictures.tell}
              onApply={apply}
            />
          ))}
        </div>
        {found.length > shown.length && (
          <Button onClick={() => setPages(pages + 1)}>περισσότερα ({found.length - shown.length})</Button>
        )}
        <Rights targetLabel={targetLabel} />
      </div>
      {progress && (
        <footer className={styles.installing}>
          <Busy>{progress}</Busy>
        </footer>
      )}
      {isDownloading && (
        <LibraryDownloadDialog
          onClose={() => {
            // The download may have brought sets, so the local lists are read again. The read is
            // not forced, so the present catalogue text stays until the answer comes.
            setDownloading(false);
            void read();
          }}
        />
      )}
    </Modal>
  );
}

type About = Pick<CatalogResult, "fetchedAt" | "offline" | "message">;

const NOTHING_HERE: LocalMaterials = { installed: {}, sets: new Map() };

/** The catalogue, and what of it is on this machine. */
function useCatalogue() {
  const [items, setItems] = useState<readonly LibraryMaterial[]>(BUNDLED_LIBRARY);
  const [about, setAbout] = useState<About | null>(null);
  const [local, setLocal] = useState(NOTHING_HERE);

  // If the installed list can't be had it counts as empty, and the texture sets are still used.
  const readLocal = async (): Promise<LocalMaterials> => {
    const [installed, sets] = await Promise.all([
      window.tirva.library.installed().catch(() => ({})),
      refreshTextureSets(),
    ]);
    // Sets without a libraryKey do not belong to the catalogue and are left out. Where two carry
    // the same key, the later one wins.
    const byKey = new Map(sets.flatMap((set) => (set.libraryKey ? [[set.libraryKey, set]] : [])));
    const now = { installed, sets: byKey };
    setLocal(now);
    return now;
  };
  const readOnline = async (force: boolean) => {
    // Both catalogues may take half a minute.
    if (force) setAbout(null);
    // An empty catalogue is replaced by the bundled list. A failed call leaves the items as they
    // were and marks the answer as offline, which shows the reason in About.
    try {
      const { items: all, fetchedAt, offline, message } = await window.tirva.library.catalog(force);
      setItems(all.length > 0 ? all : BUNDLED_LIBRARY);
      setAbout({ fetchedAt, offline, message });
    } catch (error) {
      setAbout({ fetchedAt: null, offline: true, message: messageOf(error) });
    }
  };
  // The two reads run side by side and each sets its own state when done, so the marks on the
  // cards need not wait for the slower catalogue. Force concerns the catalogue alone.
  const read = async (force = false) => {
    await Promise.all([readOnline(force), readLocal()]);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: read when the dialog opens
  useEffect(() => void read(), []);
  return { items, about, local, read };
}

/**
 * Which pictures can't be loaded. Their materials are left out only while others can: without a connection all fail,
 * and the list would vanish.
 */
function usePictures(about: About | null) {
  const [failed, setFailed] = useState<ReadonlySet<string>>(new Set());
  // Becomes true with the first thumbnail that loads, which proves that the others could have been
  // reached.
  const [isOnline, setOnline] = useState(false);
  // What was read again may be there now.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another answer is the reason
  useEffect(() => {
    setFailed(new Set());
    setOnline(false);
  }, [about]);
  // Kept in state so that the cards get the same function at each render; it uses nothing but
  // setters and can't go stale. The set is copied because React would not notice a change inside
  // the old one.
  const [tell] = useState(() => (key: string, isLoaded: boolean) => {
    if (isLoaded) setOnline(true);
    else setFailed((before) => new Set(before).add(key));
  });
  // Failures hide materials only after some picture has loaded and while the catalogue is not
  // marked offline. Until then the cards stay and show their category in place of the picture.
  const unseen = useMemo(() => (isOnline && !about?.offline ? failed : new Set<string>()), [isOnline, about, failed]);
  return { failed, unseen, tell };
}

/** Whether it can be put on as it is. */
const isReady = ({ key }: LibraryMaterial, { sets }: LocalMaterials, resolution: Resolution): boolean =>
  sets.has(key) && isSharpEnough(sets.get(key)?.resolution, resolution);

interface Wish {
  resolution: Resolution;
  targetLabel: string;
  onApplied(set: TextureSet): void;
  onClose(): void;
}

/** One material at a time. It is put on only while the dialog is open: later the user may have chosen another. */
function useInstall(local: LocalMaterials, { resolution, targetLabel, onApplied, onClose }: Wish) {
  // The key of the material being fetched, or null. It doubles as the lock: while it is set, the
  // dialog disables the buttons of all cards. apply itself does not check it.
  const [busy, setBusy] = useState<string | null>(null);
  const [progress, setProgress] = useState("");
  // React takes what onProgress returns as the cleanup of the effect.
  useEffect(() => window.tirva.library.onProgress(setProgress), []);
  // A ref, because apply reads it after waiting, when a state value from its closure would be out
  // of date. The effect sets it to true, so that it is right again if React runs cleanup and
  // effect a second time, as StrictMode does in development.
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  // A material that is ready goes through install as well, since the set for onApplied comes from
  // there. The readiness changes just the text of the progress.
  const apply = async (item: LibraryMaterial) => {
    const { key, name, source } = item;
    setBusy(key);
    setProgress(isReady(item, local, resolution) ? "Εφαρμογή…" : `Λήψη ${name}…`);
    try {
      // If the fetch fails but a set of this material is already here, that one is put on instead.
      // Say 4K was asked for and 1K is here: the 1K set is applied, and the message adds that 4K
      // did not come. With no set at all the error goes on to the outer catch, and the dialog
      // stays open.
      const set = await window.tirva.library.install(key, resolution).catch((error: unknown) => {
        const coarser = local.sets.get(key);
        if (!coarser) throw error;
        return coarser;
      });
      // Comes before onApplied, so that the lists have been read again by the time the scene
      // refers to the new set.
      await refreshTextureSets();
      // If the dialog was closed meanwhile, the fetched set stays on this machine, but it is
      // neither applied nor announced.
      if (!isShown.current) return;
      onApplied(set);
      const isCoarse = !isSharpEnough(set.resolution, resolution);
      const instead = isCoarse ? ` — σε ${set.resolution}: σε ${resolution} δεν κατέβηκε` : "";
      store().toast(`«${name}» (${SOURCE_NAMES[source]}, CC0) → ${targetLabel}${instead}`);
      onClose();
    } catch (error) {
      store().toast(`Αποτυχία: ${messageOf(error)}`);
    } finally {
      setBusy(null);
      setProgress("");
    }
  };
  // Null while nothing is being installed here, so that messages pushed by the host at other times
  // do not open the footer.
  return { busy, progress: busy && progress, apply };
}

interface CategoriesProps {
  items: readonly LibraryMaterial[];
  filter: MaterialFilter;
  onChoose(category: string): void;
}

function Categories({ items, filter: { category, source }, onChoose }: CategoriesProps) {
  // Counts depend on the source alone, not on the text or the offline check, so a button may
  // promise more than the list then shows.
  const counts = useMemo(() => {
    const all = new Map<string, number>();
    for (const item of items) {
      if (source === "all" || item.source === source) all.set(item.category, (all.get(item.category) ?? 0) + 1);
    }
    return all;
  }, [items, source]);
  // Categories without a material from the chosen source get no button. "all" is not a key that
  // the items are counted under, so its label normally carries no number.
  const rows: [id: string, label: string][] = [
    ["all", "όλα"],
    ...LIBRARY_CATEGORIES.filter(({ id }) => counts.has(id)).map(({ id, gr }): [string, string] => [id, gr]),
  ];
  return (
    <nav className={styles.categories}>
      {rows.map(([id, label]) => (
        <button key={id} type="button" aria-pressed={id === category} onClick={() => onChoose(id)}>
          {label} <small>{counts.get(id)}</small>
        </button>
      ))}
    </nav>
  );
}

const dateText = (time: string): string => new Date(time).toLocaleDateString("el-GR");

/** The reason that the host gives says it again. */
const SHOWN_INSTEAD = "εμφανίζεται ο ενσωματωμένος κατάλογος";

interface AboutProps {
  count: number;
  about: About | null;
  local: LocalMaterials;
  onRead(): void;
}

/**
 * A null about means that the catalogue is still being read. The link that reads it anew is
 * offered just for an answer that is not offline.
 */
function About({ count, about, local, onRead }: AboutProps) {
  // Counted from the sets found on this machine that carry a libraryKey, not from the catalogue.
  const bundled = [...local.sets.values()].filter((set) => set.bundled).length;
  return (
    <p>
      {count.toLocaleString("el-GR")} δωρεάν υλικά PBR (CC0) από <strong>ambientCG</strong> και{" "}
      <strong>Poly Haven</strong> — χρώμα, normal, τραχύτητα, μετατόπιση, AO·{" "}
      {bundled > 0 ? (
        <>
          <strong>{bundled}</strong> είναι ενσωματωμένα στην εφαρμογή (εφαρμόζονται αμέσως, χωρίς σύνδεση)· τα υπόλοιπα
          κατεβαίνουν
        </>
      ) : (
        "κατεβαίνουν"
      )}{" "}
      στον φάκελο υφών με ένα κλικ και εφαρμόζονται με το πραγματικό τους μέγεθος. {!about && "Φόρτωση καταλόγου…"}
      {about?.offline && (
        <span className={styles.offline}>
          Χωρίς σύνδεση — {SHOWN_INSTEAD} ({about.message?.replace(` — ${SHOWN_INSTEAD}`, "")}).
        </span>
      )}
      {about && !about.offline && (
        <>
          {about.fetchedAt && `Κατάλογος ${dateText(about.fetchedAt)}. `}
          <LinkButton onClick={onRead}>ανανέωση</LinkButton>
        </>
      )}
    </p>
  );
}

interface MaterialCardProps {
  item: LibraryMaterial;
  /**
   * Undefined when the material is not on this machine.
   */
  set: TextureSet | undefined;
  isReady: boolean;
  isFailed: boolean;
  isBusy: boolean;
  /**
   * True for all cards while any one is being fetched, whereas isBusy is true for that one alone
   * and turns its label into a wheel.
   */
  isLocked: boolean;
  onPicture(key: string, isLoaded: boolean): void;
  onApply(item: LibraryMaterial): void;
}

/**
 * The preview of a local set goes before the thumbnail of the catalogue. Its loading is not
 * reported through onPicture, because it says nothing about the connection. The category's name
 * stands in when the picture has failed and there is no preview.
 */
function MaterialCard({ item, set, isReady, isFailed, isBusy, isLocked, onPicture, onApply }: MaterialCardProps) {
  const { key, id, name, tags, category, size, source, thumb } = item;
  const kind = categoryName(category);
  // The tooltip has the id, the tags and the size on lines of their own; a size of [2, 1] reads "2
  // × 1 m", and a material without one leaves the last line empty.
  const about = [id, tags.join(", "), size ? `${size[0]} × ${size[1]} m` : ""].join("\n");
  return (
    <article className={styles.material} title={about}>
      {isFailed && !set?.preview ? (
        <span className={styles.picture}>{kind}</span>
      ) : (
        <img
          src={set?.preview ?? thumb}
          alt=""
          loading="lazy"
          className={styles.picture}
          onLoad={() => !set?.preview && onPicture(key, true)}
          onError={() => onPicture(key, false)}
        />
      )}
      {set && <span className={styles.mark}>{set.bundled ? "✓ ενσωματωμένο" : "✓ κατεβασμένο"}</span>}
      <span className={classes(styles.mark, styles.source)}>{source === "ambientcg" ? "aCG" : "PH"}</span>
      <strong>{name}</strong>
      <small>
        {kind}
        {size && ` · ${size[0]}×${size[1]} m`}
      </small>
      <Button small disabled={isLocked} onClick={() => onApply(item)}>
        {isBusy ? <Wheel /> : isReady ? "Εφαρμογή" : "⬇ Λήψη & εφαρμογή"}
      </Button>
    </article>
  );
}

const Rights = ({ targetLabel }: { targetLabel: string }) => (
  <p>
    Άδεια CC0 1.0 (ελεύθερη χρήση, χωρίς αναφορά). Τα αρχεία αποθηκεύονται στον φάκελο υφών (Ρυθμίσεις → υφές) ως
    υποφάκελος ανά υλικό με <code>set.json</code> (πηγή, μέγεθος)· το ίδιο σετ χρησιμοποιείται στην προεπισκόπηση, στο
    path tracing και περιγράφεται στο Claude για τα prompts. Το στοιχείο «{targetLabel}» παίρνει το υλικό και το
    πραγματικό του μέγεθος. <strong>Ολόκληρη η βιβλιοθήκη χωρίς σύνδεση:</strong> «⬇ Λήψη βιβλιοθήκης offline…» (πάνω
    δεξιά) ή Ρυθμίσεις → Βιβλιοθήκη.
  </p>
);
