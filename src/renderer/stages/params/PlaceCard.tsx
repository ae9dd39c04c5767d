import type { BuildParams } from "../../../shared/bim/params";
import { Card } from "../../components/Card";
import { Select } from "../../components/controls";
import { Field, FieldGrid } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { useStore } from "../../store/store";
import { offeredLocations } from "./locations";

/** What the sun needs to know. */
export function PlaceCard({ params: { northAngleDeg, location } }: { params: BuildParams }) {
  const { updateParams } = useStore.getState();
  const offered = offeredLocations(location);
  const move = (place: Partial<typeof location>) => updateParams({ location: { name: "Προσαρμοσμένη", ...place } });
  return (
    <Card title="Προσανατολισμός & τοποθεσία">
      <FieldGrid columns={2}>
        <Field label="Γωνία Βορρά (° από τον +Y του σχεδίου, δεξιόστροφα)">
          <NumberField
            value={northAngleDeg}
            min={-180}
            max={360}
            onChange={(angle) => updateParams({ northAngleDeg: angle })}
            empty={() => updateParams({ northAngleDeg: 0 })}
          />
        </Field>
        <Field label="Πόλη (για τη θέση του ήλιου)">
          <Select
            value={location.name}
            options={offered.map(({ name }) => [name, name])}
            onChange={(chosen) => updateParams({ location: offered.find(({ name }) => name === chosen) })}
          />
        </Field>
        <Field label="Γεωγρ. πλάτος">
          <NumberField
            value={location.lat}
            step={0.01}
            onChange={(lat) => move({ lat })}
            empty={() => move({ lat: 0 })}
          />
        </Field>
        <Field label="Γεωγρ. μήκος">
          <NumberField
            value={location.lon}
            step={0.01}
            onChange={(lon) => move({ lon })}
            empty={() => move({ lon: 0 })}
          />
        </Field>
      </FieldGrid>
    </Card>
  );
}
