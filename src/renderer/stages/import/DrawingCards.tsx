/*
 * Shows what was read from a floor's drawing: facts about the file in one card, its layers in
 * another. Everything shown comes from the floor passed in; the store adds only whether there are
 * several floors and whether work is going on. Changes go back through store actions: moving or
 * turning the floor updates it in place, and the buttons go on to interpretation or replace the
 * file.
 */
import type { DxfModel } from "../../../shared/dxf/model";
import type { UnitGuess } from "../../../shared/dxf/units";
import { bboxSize } from "../../../shared/geometry/box";
import type { Floor } from "../../../shared/project/project";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Facts } from "../../components/Facts";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { Swatch } from "../../components/Swatch";
import { Table } from "../../components/Table";
import { openDrawing } from "../../drawings/drawingCommands";
import { NameInDrawing } from "../../drawings/NameInDrawing";
import { useIsBusy, useStore } from "../../store/store";
import styles from "./ImportStage.module.css";

/** What is known of a floor's drawing. */
export function DrawingCards({ floor }: { floor: Floor }) {
  // The facts take the whole floor because placement and units belong to it, while the layers need
  // only its drawing.
  return (
    <div className={styles.cards}>
      <FileCard floor={floor} />
      <div className={styles.list}>
        <LayersCard dxf={floor.dxf} />
      </div>
    </div>
  );
}

/**
 * A drawing may lack a version or an extent, and then a dash stands in their place. Placement is
 * offered only when there are several floors, since a single one has nothing to be aligned with.
 * It is keyed by the floor's id, so another floor mounts new fields instead of taking over the
 * state of the old ones.
 */
function FileCard({ floor }: { floor: Floor }) {
  const { dxf } = floor;
  const { units } = floor.interpretation;
  // The selector answers a boolean, so the card doesn't draw again for each change to the list of
  // floors, only when this answer changes.
  const isOneOfSeveral = useStore((state) => state.project.floors.length > 1);
  const isBusy = useIsBusy();
  // Taken without subscribing: an action is only called, never shown.
  const { setStage } = useStore.getState();
  return (
    <Card title="Αρχείο">
      <Facts
        lines={[
          ["Όνομα", dxf.fileName],
          ["Έκδοση DXF", dxf.version ?? "—"],
          ["Οντότητες", dxf.stats.entityCount],
          ["Layers", dxf.stats.layerCount],
          ["Blocks", dxf.stats.blockCount],
          ["Μονάδες ($INSUNITS)", `${dxf.insUnits} → ${units.unit} (${originOf(units, dxf)})`],
          ["Έκταση", dxf.bbox ? `${bboxSize(dxf.bbox).map(oneDecimal).join(" × ")} μον.` : "—"],
          ["Κείμενα", dxf.texts.length],
          ["Ευθυγράμμιση (m)", isOneOfSeveral ? <Placement key={floor.id} floor={floor} /> : null],
        ]}
      />
      <div className={styles.actions}>
        <Button tone="primary" onClick={() => setStage("interpret")}>
          Συνέχεια στην ερμηνεία →
        </Button>
        <Button disabled={isBusy} onClick={() => openDrawing("replace")}>
          Αντικατάσταση αρχείου…
        </Button>
      </div>
    </Card>
  );
}

/**
 * Takes the length alone, so the index that map also passes can't be mistaken for a number of
 * digits.
 */
const oneDecimal = (length: number) => length.toFixed(1);

/**
 * Says how far the unit can be relied on. A header or the user's own choice is named as such;
 * dimensions are given with their count, so 12 of them read "από 12 διαστάσεις". Whatever other
 * source there is counts as an estimate.
 */
function originOf({ source }: UnitGuess, { dimensions }: DxfModel): string {
  if (source === "header") return "από κεφαλίδα";
  if (source === "user") return "όπως την όρισες";
  return source === "dimensions" ? `από ${dimensions.length} διαστάσεις` : "εκτίμηση από μέγεθος/κείμενα";
}

/** Where the floor lies over the ground floor. */
function Placement({ floor: { id, offset, rotationDeg } }: { floor: Floor }) {
  // The offset is one pair, so each field sends both numbers: its own new one and the other as
  // last drawn. With an offset of 2, 3, typing 5 into dx stores 5, 3. The rotation is stored by
  // itself.
  const { updateFloor } = useStore.getState();
  const [dx, dy] = offset;
  return (
    <div className={styles.placement}>
      <Field inline label="dx ">
        <NumberField digits={6} value={dx} step={0.01} onChange={(value) => updateFloor(id, { offset: [value, dy] })} />
      </Field>
      <Field inline label="dy ">
        <NumberField digits={6} value={dy} step={0.01} onChange={(value) => updateFloor(id, { offset: [dx, value] })} />
      </Field>
      <Field inline label="στροφή° ">
        <NumberField digits={4} value={rotationDeg} onChange={(value) => updateFloor(id, { rotationDeg: value })} />
      </Field>
    </div>
  );
}

/**
 * Layers without entities are left out, so the table can be shorter than the count of layers in
 * the file's facts. Lengths are rounded to whole numbers: 12.6 reads 13. The layer's name is the
 * row's key and so has to be unique within a drawing.
 */
function LayersCard({ dxf }: { dxf: DxfModel }) {
  return (
    <Card title="Layers">
      <Table className={styles.layers} columns={["Layer", { number: "Οντότητες" }, { number: "Μήκος" }]}>
        {dxf.layers
          .filter((layer) => layer.total > 0)
          .map((layer) => (
            <tr key={layer.name}>
              <td>
                <Swatch color={layer.color}>
                  <NameInDrawing>{layer.name}</NameInDrawing>
                </Swatch>
              </td>
              <td className="number">{layer.total}</td>
              <td className="number">{layer.length.toFixed(0)}</td>
            </tr>
          ))}
      </Table>
    </Card>
  );
}
