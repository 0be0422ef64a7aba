import { defineComponent } from 'vue';
import { listenOnPage, repeatEvery } from '@/app/components/componentHooks';
import { getElementTooltipPosition } from '@/app/components/tooltipPlacement';
import { elementRef } from '../layout/elementRef';

const SOURCE_CHECK_MS = 200;

interface PointerTooltipState {
  visible: boolean;
  x: number;
  y: number;
  lastMouseX: number;
  lastMouseY: number;
  /** What lay under the pointer when the tooltip was shown. */
  sourceElement: Element | null;
}

/**
 * A tooltip that follows the pointer; its element carries `ref="tooltip"`. A panel that closes under the pointer
 * sends no leave event, so the tooltip also watches whether its source is still on screen.
 */
export const pointerTooltip = defineComponent({
  data: (): PointerTooltipState => ({ visible: false, x: 0, y: 0, lastMouseX: 0, lastMouseY: 0, sourceElement: null }),
  computed: {
    positionStyle(): { left: string; top: string } {
      return { left: `${this.x}px`, top: `${this.y}px` };
    },
  },
  mounted() {
    listenOnPage('mousemove', this.onPointer);
    // Comes before `mouseenter`, which shows the tooltips; `mousemove` comes after it.
    listenOnPage('mouseover', this.onPointer);
    // A finger that taps moves no mouse.
    listenOnPage('pointerdown', this.onPointer);
    repeatEvery(SOURCE_CHECK_MS, this.hideWithoutSource);
  },
  methods: {
    async show() {
      this.visible = true;
      this.sourceElement = document.elementFromPoint(this.lastMouseX, this.lastMouseY);
      await this.$nextTick();
      this.updatePosition(this.lastMouseX, this.lastMouseY);
    },
    hide() {
      this.visible = false;
      this.sourceElement = null;
    },
    hideWithoutSource() {
      if (this.sourceElement?.getClientRects().length === 0) this.hide();
    },
    onPointer({ clientX, clientY }: MouseEvent) {
      this.lastMouseX = clientX;
      this.lastMouseY = clientY;
      if (this.visible) this.updatePosition(clientX, clientY);
    },
    updatePosition(pointerX: number, pointerY: number) {
      const tooltip = elementRef(this, 'tooltip');
      if (tooltip) ({ x: this.x, y: this.y } = getElementTooltipPosition(tooltip, pointerX, pointerY));
    },
  },
});
