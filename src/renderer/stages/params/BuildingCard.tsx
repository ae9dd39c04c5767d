import type { ReactNode } from "react";
import { type BuildParams, plansFromFloors, type RoofParams, storeyPlanIds } from "../../../shared/bim/params";
import { storeyLabel } from "../../../shared/bim/storeyLabel";
import type { Floor } from "../../../shared/project/project";
import { Card } from "../../components/Card";
import { Check, Select } from "../../components/controls";
import { Field, FieldGrid } from "../../components/Field";
import { useStore } from "../../store/store";
import { EAVES, HEIGHTS, ROOF, STAIRS_AND_BALCONIES } from "./fields";
import { ParamFields } from "./ParamFields";
import styles from "./ParamsStage.module.css";

interface BuildingProps {
  params: BuildParams;
  floors: readonly Floor[];
}

export function BuildingCard({ params, floors }: BuildingProps) {
  const { updateParams } = useStore.getState();
  return (
    <Card className={styles.building}>
      <Section title="Όροφοι & ύψη">
        <FieldGrid columns={3}>
          <ParamFields fields={HEIGHTS} params={params} />
        </FieldGrid>
      </Section>
      {floors.length > 1 && (
        <Section title="Ποια κάτοψη σε κάθε όροφο">
          <StoreyPlans params={params} floors={floors} />
        </Section>
      )}
      <Section title="Κλίμακες & εξώστες">
        <FieldGrid columns={4}>
          <ParamFields fields={STAIRS_AND_BALCONIES} params={params} />
        </FieldGrid>
        <StairDirections params={params} floors={floors} />
      </Section>
      <Section title="Στέγη">
        <Roof params={params} />
      </Section>
      <Section title="Στοιχεία">
        <div className={styles.checks}>
          <Check checked={params.includeColumns} onChange={(includeColumns) => updateParams({ includeColumns })}>
            Υποστυλώματα
          </Check>
          <Check checked={params.includeFurniture} onChange={(includeFurniture) => updateParams({ includeFurniture })}>
            Έπιπλα ως όγκοι (από blocks)
          </Check>
        </div>
      </Section>
    </Card>
  );
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.section}>
    <h2>{title}</h2>
    {children}
  </section>
);

function StoreyPlans({ params, floors }: BuildingProps) {
  const chosen = storeyPlanIds(plansFromFloors(floors), params);
  const choose = (storey: number, plan: string) =>
    useStore.getState().updateParams({ storeyPlans: chosen.with(storey, plan) });
  return (
    <FieldGrid columns={3}>
      {chosen.map((plan, storey) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a storey is its place
        <Field key={storey} label={storeyLabel(storey - (params.basements ?? 0))}>
          <Select
            value={plan}
            options={floors.map(({ id, name }) => [id, name])}
            onChange={(id) => choose(storey, id)}
          />
        </Field>
      ))}
    </FieldGrid>
  );
}

/** The first stair of each plan that has stairs. */
function StairDirections({ params, floors }: BuildingProps) {
  const withStairs = floors.filter(({ interpretation }) => interpretation.layers.some(({ role }) => role === "stair"));
  return withStairs.map(({ id, name }) => (
    <Check
      key={id}
      checked={!!params.stairs.flip[`${id}:0`]}
      onChange={(flipped) => useStore.getState().updateParams({ stairs: { flip: { [`${id}:0`]: flipped } } })}
    >
      Αντιστροφή φοράς σκάλας ({name})
    </Check>
  ));
}

const ROOF_TYPES: readonly (readonly [RoofParams["type"], string])[] = [
  ["flat", "Δώμα (επίπεδη)"],
  ["hip", "Τετράριχτη"],
  ["gable", "Δίρριχτη"],
];

const RIDGES = [
  ["long", "κατά τη μεγάλη διάσταση"],
  ["short", "κατά τη μικρή διάσταση"],
] as const;

function Roof({ params }: { params: BuildParams }) {
  const { type, ridgeAlong = "long" } = params.roof;
  const update = (roof: Partial<RoofParams>) => useStore.getState().updateParams({ roof });
  return (
    <FieldGrid columns={4}>
      <Field label="Τύπος">
        <Select value={type} options={ROOF_TYPES} onChange={(chosen) => update({ type: chosen })} />
      </Field>
      <ParamFields fields={ROOF} params={params} />
      <Field
        className={styles.ridge}
        label="Κορφιάς"
        title="v0.11: η διεύθυνση του κορφιά — κατά μήκος του κτιρίου (συνήθως) ή εγκάρσια, όπως φαίνεται στις όψεις / στην κάτοψη στέγης"
      >
        <Select
          value={ridgeAlong}
          options={RIDGES}
          disabled={type === "flat"}
          onChange={(along) => update({ ridgeAlong: along === "long" ? undefined : along })}
        />
      </Field>
      <ParamFields fields={[EAVES]} params={params} />
    </FieldGrid>
  );
}
