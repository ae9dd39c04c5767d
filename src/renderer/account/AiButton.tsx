import type { ComponentProps } from "react";
import { Wheel } from "../components/Busy";
import { Button } from "../components/Button";
import { useIsBusy } from "../store/store";
import { useAccountTrouble, useHasKey } from "./account";
import { Cost } from "./Cost";
import { type CostEstimate, useEstimate } from "./estimates";
import { pressAi } from "./runAiAction";

interface AiButtonProps extends Omit<ComponentProps<typeof Button>, "onClick"> {
  /** Makes way for a wheel while the window waits. */
  icon?: string;
  /** Asked again when models and prices change. */
  estimate(): CostEstimate;
  costTitle?: string;
  /** What is said on pointing while nobody is logged in. */
  withoutAccount?: string;
  action(): Promise<unknown>;
}

const NO_ACCOUNT = "Χρειάζεται σύνδεση με λογαριασμό Trelvix (Ρυθμίσεις)";

/** Starts something that costs credits: it needs an account, and runs alone. */
export function AiButton({
  icon,
  estimate,
  costTitle,
  withoutAccount = NO_ACCOUNT,
  action,
  disabled,
  title,
  children,
  ...rest
}: AiButtonProps) {
  const hasKey = useHasKey();
  const trouble = useAccountTrouble();
  const isBusy = useIsBusy();
  const cost = useEstimate(estimate);
  return (
    <Button
      disabled={disabled || !hasKey || isBusy}
      title={hasKey ? title : (trouble ?? withoutAccount)}
      onClick={() => pressAi(action)}
      {...rest}
    >
      {icon && (isBusy ? <Wheel /> : <span>{icon}</span>)}
      <span>{children}</span>
      <Cost estimate={cost} title={costTitle} />
    </Button>
  );
}
