import { initUNetFromBuffer } from "oidn-web";
import { OIDNDenoiser } from "three-gpu-pathtracer/webgpu";

// They lie next to the page.
const GUIDED_WEIGHTS = "denoise/rt_hdr_alb_nrm.tza";
const PLAIN_WEIGHTS = "denoise/rt_hdr.tza";

/**
 * A denoiser that also looks at the colours and directions of the surfaces, if it has the weights for it. Rejects
 * without any: a picture would wait for them for ever.
 */
export async function makeDenoiser(device: GPUDevice): Promise<OIDNDenoiser> {
  const guided = await fetchWeights(GUIDED_WEIGHTS).catch(() => null);
  const isGuided = guided !== null;
  const weights = guided ?? (await fetchWeights(PLAIN_WEIGHTS));
  // It gets ready while the first picture is traced.
  const network = initUNetFromBuffer(weights, { device } as Backend, { aux: isGuided, hdr: true });
  network.catch(() => {});
  return new OIDNDenoiser({
    initUNetFromURL: () => network,
    auxWeightsUrl: GUIDED_WEIGHTS,
    colorWeightsUrl: PLAIN_WEIGHTS,
    useAuxiliaryBuffers: isGuided,
  });
}

type Backend = Parameters<typeof initUNetFromBuffer>[1];

async function fetchWeights(address: string): Promise<ArrayBuffer> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`${address}: ${response.status}`);
  return response.arrayBuffer();
}
