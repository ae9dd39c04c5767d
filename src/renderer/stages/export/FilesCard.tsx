/*
 * Lists the files that other programs can open, one section per format with its buttons and a
 * description. IFC, GLB and OBJ go through ExportButton and the shared exports object, so only one
 * of them runs at a time. The quantities, the project and the reports are plain buttons that call
 * their action directly. The one state kept here is the choice for the OBJ file.
 */
import { type ReactNode, useState } from "react";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Check, Select } from "../../components/controls";
import { Field } from "../../components/Field";
import { saveProject } from "../../projects/projectCommands";
import { ExportButton } from "./ExportButton";
import styles from "./ExportStage.module.css";
import { exportJson, exportQuantities, exportReport, type ObjChoice, saveGlb, saveObj } from "./exportActions";
import { saveIfc } from "./exportIfc";
import type { Exports } from "./useExports";

/** One file a row: what it is called, its buttons, and what is in it. */
function File({ title, buttons, children }: { title: string; buttons: ReactNode; children: ReactNode }) {
  // Pure layout. The buttons come in as one node, so a section may hold a single button or a
  // fragment of several. Within this module the name hides the browser's global File.
  return (
    <section className={styles.file}>
      <header>
        <h2>{title}</h2>
        <div>{buttons}</div>
      </header>
      {children}
    </section>
  );
}

/**
 * Pairs of a value and its label for the Select. The const assertion keeps "z" and "y" as literal
 * types, so that the chosen value fits upAxis; without it they would widen to string.
 */
const AXES = [
  ["z", "Z πάνω (ArchiCAD, Rhino, Revit, AutoCAD)"],
  ["y", "Y πάνω (Blender, SketchUp, 3ds Max)"],
] as const;

/** What other programs open. */
export function FilesCard({ exports }: { exports: Exports }) {
  // Lives as long as the card is mounted and starts with Z up and the surroundings included. Each
  // control spreads the old choice before setting its own field, so changing one keeps the other:
  // picking Y and clearing the check gives { upAxis: "y", withSite: false }, which the OBJ button
  // passes to saveObj.
  const [choice, setChoice] = useState<ObjChoice>({ upAxis: "z", withSite: true });
  // What the three long exports have in common. Each spreads it first and then adds its own kind,
  // which must be its own: the kind decides which button shows the wheel.
  const wide = { exports, className: styles.wide };
  // A running export disables the three long ones but not the plain buttons further down. Of
  // those, the two for quantities wrap their call to pass a format; the others hand their function
  // over as it is, so a parameter added to one would receive whatever Button passes to onClick.
  return (
    <Card className={styles.files}>
      <File
        title="IFC4 (BIM)"
        buttons={
          <ExportButton {...wide} kind="ifc" sign="📐" save={saveIfc}>
            Εξαγωγή .ifc
          </ExportButton>
        }
      >
        <p className={styles.note}>
          IfcProject → Site → Building → Storeys. Τοίχοι (IfcWall) με ανοίγματα (IfcOpeningElement), πόρτες/παράθυρα,
          πλάκες, υποστυλώματα, χώροι (IfcSpace με εμβαδόν), στέγη, υλικά, Pset_WallCommon.IsExternal.
        </p>
      </File>
      <File
        title="glTF / GLB (3D σκηνή)"
        buttons={
          <ExportButton {...wide} kind="glb" sign="🧊" save={saveGlb}>
            Εξαγωγή .glb
          </ExportButton>
        }
      >
        <p className={styles.note}>
          Η σκηνή όπως στο render, με τα υλικά PBR και τις υφές της. Ανοίγει σε Blender, Unreal, Twinmotion και στο 3D
          Viewer των Windows.
        </p>
      </File>
      <File
        title="OBJ + MTL (πλήρες μοντέλο)"
        buttons={
          <ExportButton {...wide} kind="obj" sign="🧱" save={(project) => saveObj(project, choice)}>
            Εξαγωγή .obj + .mtl
          </ExportButton>
        }
      >
        <p className={styles.note}>
          Ένα αρχείο .obj με ολόκληρο το κτίριο και τον περιβάλλοντα χώρο (έδαφος, γειτονικά κτίρια, δρόμοι, δέντρα,
          μαντρότοιχος). Κάθε στοιχείο είναι ξεχωριστό αντικείμενο μέσα στην ομάδα της κλάσης του (IfcWall, IfcSlab,
          IfcDoor, Site_Terrain, Site_Neighbour…), ώστε να ανοίγει με ένα layer ανά κατηγορία σε Rhino, ArchiCAD, 3ds
          Max, Blender, SketchUp. Υλικά ως χρώματα στο .mtl. Το OBJ δεν κρατά ιδιότητες BIM: για αυτές υπάρχει το IFC.
        </p>
        <div className={styles.options}>
          <Field label="Άξονας ύψους">
            <Select value={choice.upAxis} options={AXES} onChange={(upAxis) => setChoice({ ...choice, upAxis })} />
          </Field>
          <Check checked={choice.withSite} onChange={(withSite) => setChoice({ ...choice, withSite })}>
            με τον περιβάλλοντα χώρο
          </Check>
        </div>
      </File>
      <File
        title="Ποσότητες (BOQ)"
        buttons={
          <>
            <Button onClick={() => exportQuantities("md")}>📊 Markdown</Button>
            <Button onClick={() => exportQuantities("csv")}>📈 CSV (Excel)</Button>
          </>
        }
      >
        <p className={styles.note}>
          Μικτά/καθαρά εμβαδά ανά όροφο και χώρο, τοιχοποιία (καθαρή από ανοίγματα), όγκοι, πίνακας κουφωμάτων,
          υαλοπίνακες και τοιχοποιία ανά προσανατολισμό (για ΚΕΝΑΚ/ΠΕΑ).
        </p>
      </File>
      <File
        title="Έργο & αναφορές"
        buttons={
          <>
            <Button onClick={saveProject}>💾 .tirva.json</Button>
            <Button onClick={exportReport}>📄 Αναφορά .md</Button>
            <Button onClick={exportJson}>{"{ } JSON"}</Button>
          </>
        }
      >
        <p className={styles.note}>
          Αποθήκευση όλων των σταδίων (DXF, ερμηνεία, παράμετροι, BIM, σκηνή, renders) σε ένα αρχείο, αναφορά Markdown
          με εμβαδά, ή JSON του μοντέλου για δικά σου εργαλεία.
        </p>
      </File>
    </Card>
  );
}
