import type { StageId } from "./project/stages";

/** Suggests a next step with another of the maker's products. */
export interface PromotionCard {
  /** Key of the product's page, as the host knows it. */
  tool: string;
  title: string;
  text: string;
  /** Of its button; "trelvix →" without one. */
  action?: string;
}

/** By the stage that shows them. The maker's to fill: a stage without cards shows none. */
export const PROMOTION_CARDS: Partial<Record<StageId, readonly PromotionCard[]>> = {};
