import { type BuildParams, plansFromFloors, storeyPlanIds } from "../bim/params";
import { storeyLabel } from "../bim/storeyLabel";
import type { Floor } from "./project";
import type { Storeys } from "./storeysFromSheets";

interface Building {
  floors: Floor[];
  params: BuildParams;
}

/** A building with further storeys: basements go below those that it has, all others on top. */
export function addStoreys({ floors, params }: Building, added: Storeys): Building {
  if (floors.length === 0) return { floors: added.floors, params: withPlans(params, added) };
  const plans = withoutRepeats(storeyPlanIds(plansFromFloors(floors), params));
  const [below, above] = halves({ storeyPlans: plans, basements: params.basements ?? 0 });
  const [addedBelow, addedAbove] = halves(added);
  const storeyPlans = [...addedBelow, ...below, ...above, ...addedAbove];
  const basements = addedBelow.length + below.length;
  const named = added.floors.map((floor) => {
    const isCounted = floor.name === labelIn(added, floor);
    return isCounted ? { ...floor, name: labelIn({ storeyPlans, basements }, floor) } : floor;
  });
  const all = [...floors, ...named];
  const isBelow = ({ id }: Floor) => below.includes(id) || addedBelow.includes(id);
  return {
    floors: [...all.filter((floor) => !isBelow(floor)), ...all.filter(isBelow)],
    params: withPlans(params, { storeyPlans, basements }),
  };
}

type Order = Pick<Storeys, "storeyPlans" | "basements">;

/** What a floor is called that has no name of its own. */
const labelIn = ({ storeyPlans, basements }: Order, { id }: Floor): string =>
  storeyLabel(storeyPlans.indexOf(id) - basements);

/** The plans below the ground floor, and the others. */
const halves = ({ storeyPlans, basements }: Order): [string[], string[]] => [
  storeyPlans.slice(0, basements),
  storeyPlans.slice(basements),
];

/** The topmost plan serves all storeys above it: what is added comes in their place. */
function withoutRepeats(plans: readonly string[]): string[] {
  const top = plans.findLastIndex((plan, i) => plan !== plans[i - 1]);
  return plans.slice(0, top + 1);
}

function withPlans(params: BuildParams, { storeyPlans, basements }: Order): BuildParams {
  if (storeyPlans.length < 2) return params;
  const storeys = Math.max(params.storeys, storeyPlans.length);
  const top = storeyPlans.length - 1;
  return {
    ...params,
    storeys,
    storeyPlans: Array.from({ length: storeys }, (_, i) => storeyPlans[Math.min(i, top)]),
    ...(basements > 0 && { basements }),
  };
}
