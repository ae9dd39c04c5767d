import type { CSSProperties } from "react";
import { classes } from "../components/classes";
import { useBilling } from "./billingStore";
import styles from "./Cost.module.css";
import { type CostEstimate, cannotAfford, formatCost, scaleEstimate } from "./estimates";

interface CostProps {
  estimate: CostEstimate;
  /** First line of what is said on pointing. */
  title?: string;
  /** How often the action runs, as for a batch. */
  count?: number;
  style?: CSSProperties;
}

/** What an action will cost, beside or inside its button. */
export function Cost({ estimate, title, count = 1, style }: CostProps) {
  const total = scaleEstimate(estimate, count);
  const connected = useBilling(({ mode }) => mode === "trelvix");
  // Null while it suffices: a charge draws only the badges that it changes.
  const shortBalance = useBilling(({ balance }) => (cannotAfford(total) ? balance : null));
  if (!(estimate.credits > 0)) return null;
  const lines = [
    title,
    connected
      ? "Εκτίμηση credits για αυτή την ενέργεια. Η ακριβής χρέωση εμφανίζεται μετά την κλήση (εξαρτάται από το μέγεθος του σχεδίου, τις εικόνες αναφοράς και την απάντηση)."
      : "Εκτίμηση credits — συνδέσου με τον λογαριασμό Trelvix (Ρυθμίσεις) για να εκτελέσεις ενέργειες AI.",
    count > 1 && `${count} × ${formatCost(estimate)}`,
    shortBalance !== null && `Υπόλοιπο ${shortBalance.toLocaleString("el-GR")} cr. — δεν επαρκεί.`,
  ];
  return (
    <span
      className={classes(styles.cost, shortBalance !== null && styles.low)}
      title={lines.filter(Boolean).join("\n")}
      style={style}
    >
      {formatCost(total)}
    </span>
  );
}
