import { defaultParams } from "../../../shared/bim/params";
import { applyPreset } from "../../../shared/scene/applyPreset";
import type { SceneSetup } from "../../../shared/scene/setup";
import { STYLE_PRESETS, type StylePreset } from "../../../shared/scene/stylePresets";
import { recomputeSun } from "../../../shared/scene/sun";
import { Select } from "../../components/controls";
import { useStore } from "../../store/store";

const OPTIONS = [["", "🎨 Ύφος…"], ...STYLE_PRESETS.map(({ id, name }) => [id, name] as const)] as const;

interface StylePickerProps {
  setup: SceneSetup;
  onChoose(preset: StylePreset): void;
}

export function StylePicker({ setup, onChoose }: StylePickerProps) {
  return (
    <Select
      value={setup.presetId ?? ""}
      options={OPTIONS}
      title="Προκαθορισμένο ύφος: υλικά, φως, brief, αρνητικά prompts με ένα κλικ"
      aria-label="Ύφος"
      onChange={(id) => {
        const preset = STYLE_PRESETS.find((one) => one.id === id);
        if (!preset) return;
        dress(preset);
        onChoose(preset);
      }}
    />
  );
}

function dress(preset: StylePreset): void {
  const { project, setScene, toast } = useStore.getState();
  if (!project.scene) return;
  const dressed = applyPreset(project.scene, preset);
  // A style dresses the garden too: trees, planters and cars stand on the ground.
  const context = { ...dressed.context, ground: dressed.context.ground || !project.bim?.plan3d };
  setScene(recomputeSun({ ...dressed, context }, project.params ?? defaultParams()));
  toast(`Ύφος «${preset.name}»: ${preset.description}`);
}
