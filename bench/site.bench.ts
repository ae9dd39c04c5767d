import { dxf } from "../src/shared/dxf/fixtures/drawing";
import { parseDxf } from "../src/shared/dxf/parse";
import { house } from "../src/shared/scene/fixtures/house";
import { applySite, readSite } from "../src/shared/site/applySite";
import { groundAt, surveyedPoint } from "../src/shared/site/fixtures/survey";
import { heuristicSiteInterpretation } from "../src/shared/site/siteLayers";
import type { ProjectSite } from "../src/shared/site/types";
import type { Benches } from "./bench";

/** 20,000 points on land of 400 × 200 m. */
const source = dxf({
  units: 6,
  entities: Array.from({ length: 20_000 }, (_, i) => {
    const [x, y] = [2 * (i % 200) + Math.sin(i), 2 * Math.floor(i / 200) + Math.cos(7 * i)];
    return surveyedPoint(`${x.toFixed(3)} ${y.toFixed(3)}`, "ΣΗΜΕΙΑ", i, groundAt(x, y / 10).toFixed(2));
  }),
});
const parse = () => parseDxf(source, "survey.dxf");
const drawing = parse();
const survey: ProjectSite = {
  name: "survey.dxf",
  dxf: drawing,
  interpretation: heuristicSiteInterpretation(drawing),
  anchor: [200, 100],
  rotationDeg: 10,
  groundLevel: null,
  flattenMargin: 1.5,
};
/** A survey whose layers were given other roles is read anew. */
const anew = (): ProjectSite => ({ ...survey, interpretation: { ...survey.interpretation } });

export default {
  "The ground of a survey of 20,000 points": {
    run: () => {
      const site = anew();
      readSite(site);
      const start = performance.now();
      applySite(house(), site);
      return performance.now() - start;
    },
    yardstick: parse,
    bar: 5,
  },
  "A rebuilt house on the same survey": {
    run: () => applySite(house(), survey),
    yardstick: () => applySite(house(), anew()),
    bar: 0.1,
  },
} satisfies Benches;
