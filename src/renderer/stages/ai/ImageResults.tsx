import type { AiImage } from "../../../shared/project/project";
import { AiButton } from "../../account/AiButton";
import { Card } from "../../components/Card";
import { Judgement } from "../../pictures/CritiqueText";
import { Reminder } from "../../terms/Reminder";
import styles from "./AiStage.module.css";
import { refineCost } from "./costs";
import { ImageCommentsPanel } from "./ImageCommentsPanel";
import { refineImage } from "./imageFlow";
import type { Studio } from "./studio";

/** What was found in an image, and the ways to a better one. */
export const ImageResults = ({ studio, image }: { studio: Studio; image: AiImage }) => (
  <>
    <div className={styles.after}>
      <Reminder kind="ai" />
      <AiButton estimate={refineCost} action={() => refineImage(studio, image)}>
        ✨ Refine (λεπτομέρειες)
      </AiButton>
    </div>
    {image.critique && (
      <Card>
        <Judgement critique={image.critique} />
      </Card>
    )}
    <ImageCommentsPanel studio={studio} image={image} />
  </>
);
