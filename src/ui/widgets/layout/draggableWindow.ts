import { defineComponent } from 'vue';
import { followPointer } from './pointerDrag';

export interface WindowPosition {
  top: number;
  left: number;
}

/** A window that is dragged by its header: bind `dragMouseDown` to the header's `pointerdown`, `positionStyle` to the window. */
export function draggableWindow(firstPosition: () => WindowPosition) {
  return defineComponent({
    data: (): { position: WindowPosition; wasDragged: boolean; stopDrag: (() => void) | null } => ({
      position: firstPosition(),
      wasDragged: false,
      stopDrag: null,
    }),
    computed: {
      positionStyle(): { top: string; left: string } {
        return { top: `${this.position.top}px`, left: `${this.position.left}px` };
      },
    },
    beforeUnmount() {
      this.closeDragElement();
    },
    methods: {
      dragMouseDown(press: PointerEvent) {
        this.closeDragElement();
        const grip = { x: press.clientX - this.position.left, y: press.clientY - this.position.top };
        this.stopDrag = followPointer({
          move: (event) => {
            event.preventDefault();
            this.wasDragged = true;
            this.position = { top: event.clientY - grip.y, left: event.clientX - grip.x };
          },
        });
      },
      closeDragElement() {
        this.stopDrag?.();
        this.stopDrag = null;
      },
    },
  });
}
