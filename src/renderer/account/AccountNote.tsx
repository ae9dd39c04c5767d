import { LinkButton } from "../components/LinkButton";
import { store } from "../store/store";
import { useAccountTrouble, useHasKey } from "./account";

/** Says beside buttons of the assistant why they are grey, and leads to the login. */
export function AccountNote() {
  const hasKey = useHasKey();
  const trouble = useAccountTrouble();
  if (hasKey) return null;
  return (
    <LinkButton onClick={() => store().openSettings(true)}>
      {trouble ?? "Ό,τι γράφει «Claude» χρειάζεται σύνδεση με λογαριασμό Trelvix (Ρυθμίσεις)"}
    </LinkButton>
  );
}
