import type { LatLon } from "../../shared/site/greekGrid";
import { openLink } from "../store/openLink";

const MAPS = "https://www.google.com";
/** The national map portal, with the orthophotos of the cadastre. */
export const PORTAL = "maps.gov.gr";

/** Opens the service's satellite view of a place. */
export const openMap = ({ lat, lon }: LatLon, zoom: number): Promise<void> =>
  openLink(`${MAPS}/maps/@${lat.toFixed(6)},${lon.toFixed(6)},${zoom}z/data=!3m1!1e3`);

export const openPortal = (): Promise<void> => openLink(`https://${PORTAL}/gis/map/`);
