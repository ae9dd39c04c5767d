import type { Preferences } from "../../shared/channels/records";
import type { StageId } from "../../shared/project/stages";
import { PROMOTION_CARDS, type PromotionCard } from "../../shared/promotionCards";
import { Button } from "../components/Button";
import { useAnswer } from "../components/useAnswer";
import { openLink } from "../store/openLink";
import styles from "./TrelvixCard.module.css";

/** Read once in a run: a changed choice reaches the cards at the next start. */
let known: Preferences | null = null;

async function readOnce(): Promise<Preferences> {
  try {
    known ??= await window.tirva.prefs.get();
  } catch {}
  return known ?? {};
}

interface TrelvixCardProps extends PromotionCard {
  /** Tells the maker's site which place showed the card. */
  campaign: string;
}

export function TrelvixCard({ tool, campaign, title, text, action = "trelvix →" }: TrelvixCardProps) {
  const prefs = useAnswer<Preferences | null>(readOnce, known);
  if (!prefs || prefs.trelvixSubscriber === "1" || prefs.trelvixCards === "0") return null;
  return (
    <div className={styles.card}>
      <p>
        <strong>{title}</strong> <span>— {text}</span>
      </p>
      <Button small onClick={() => openLink(window.tirva.app.trelvixLink(tool, campaign))}>
        {action}
      </Button>
    </div>
  );
}

/** All that a stage has, in a row. */
export const TrelvixCards = ({ stage }: { stage: StageId }) =>
  PROMOTION_CARDS[stage] && (
    <div className={styles.row}>
      {PROMOTION_CARDS[stage].map((card) => (
        <TrelvixCard key={card.title} campaign={stage} {...card} />
      ))}
    </div>
  );
