/*
 * Shows the loading indicators side by side: a skeleton grid on the left, and rings, dots, bars
 * and a counter on the right. Nothing here holds state or loads data, so each indicator's look
 * depends only on the constant props given to it.
 */
import { CountUpLabel, ImportProgressBar, SeekBarPainter } from '../../ui/progress'
import { CatalogSkeletonGrid } from '../../ui/states/CatalogSkeletonGrid'
import { ImportStatusDot } from '../../ui/states/ImportStatusDot'
import { LoadingLines } from '../../ui/states/LoadingLines'
import { ProgressLine } from '../../ui/states/ProgressLine'
import { ProgressRing } from '../../ui/states/ProgressRing'
import styles from '../gallery.module.css'

/**
 * Components appear twice where a prop changes their look: the ring with and without a size, the
 * dot importing and not, and the seek bar with a thumb scale of 1 and then 1.15 on a thicker
 * track.
 */
export const Loading = () => (
  <div className={styles.halves}>
    <div style={{ height: 180 }}>
      <CatalogSkeletonGrid
        columns={5}
        childAspectRatio={1.06}
        padding={{ left: 0, top: 0, right: 0, bottom: 0 }}
      />
    </div>
    <div className={styles.column}>
      <div className={styles.row}>
        <ProgressRing size={24} />
        <ProgressRing />
        <span style={{ color: 'var(--text-second)' }}>Cargando…</span>
        <ImportStatusDot importing />
        <ImportStatusDot importing={false} />
      </div>
      <ProgressLine value={0.64} />
      <ImportProgressBar value={0.42} color="var(--accent)" />
      <CountUpLabel value={12480} color="#fff" suffix=" registros" />
      <SeekBarPainter progress={0.4} thumbScale={1} trackThickness={1.75} />
      <SeekBarPainter progress={0.7} thumbScale={1.15} trackThickness={3.25} />
      <LoadingLines />
    </div>
  </div>
)
