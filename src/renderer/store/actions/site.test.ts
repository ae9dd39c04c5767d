import { afterEach, expect, test } from "vitest";
import type { BimSite } from "../../../shared/bim/model";
import { house } from "../../../shared/scene/fixtures/house";
import { open, planOf, store } from "../fixtures/opened";
import { provide, services } from "../services";

const defaults = { ...services };
afterEach(() => provide(defaults));

const hills = { terrain: {}, boundary: null, roads: [], trees: [], neighbours: [] } as unknown as BimSite;
const stale = () => Object.keys(store().ui.stale).join(" ");

test("a survey lies under the model from the start, and switches the ground on", () => {
  open({ bim: house() });
  store().ensureScene();
  provide({
    applySite: (bim, site) => ({ ...bim, site: site && hills }),
    extractSite: () => ({ buildingOutline: null, boundary: [] }),
    autoAnchor: () => ({ anchor: [12.3, -4], rotationDeg: 7.5 }),
  });
  store().loadSite(planOf(), "survey.dxf");
  expect(store().project).toMatchObject({
    site: { name: "survey.dxf", anchor: [12.3, -4], rotationDeg: 7.5, groundLevel: null, flattenMargin: 1.5 },
    bim: { site: hills },
    scene: { context: { ground: true } },
  });
  expect(stale()).toBe("scene render ai export");
  const { scene } = store().project;
  store().updateSite({ anchor: [0, 0] });
  expect(store().autoAnchorSite()).toBe("Anchor 12.30, -4.00 · στροφή 7.5° (στο κέντρο του οικοπέδου)");
  expect(store().project.scene).toBe(scene);
  store().removeSite();
  expect(store().project).toMatchObject({ site: null, bim: { site: null } });
});

test("a survey that can't be placed stays at its origin, and says so when asked", () => {
  open();
  expect(store().autoAnchorSite()).toBe("Δεν υπάρχει τοπογραφικό.");
  store().updateSite({ rotationDeg: 3 });
  expect(store().history).toEqual([]);
  store().loadSite(planOf(), "survey.dxf");
  expect(store().project).toMatchObject({ bim: null, site: { anchor: [0, 0], rotationDeg: 0 } });
  expect(() => store().autoAnchorSite()).toThrow();
  expect(store().history).toHaveLength(1);
});
