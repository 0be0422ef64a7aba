/*
 * Builds a component that holds a window's position and changes it while the pointer drags. A
 * press stores the function that ends the drag, and a new press or unmounting calls it. A resize
 * moves the window by its measured size.
 */
import { defineComponent } from 'vue';
import { keepInside } from '@/app/clamp';
import { elementRef } from './elementRef';
import { followPointer } from './pointerDrag';

export interface WindowPosition {
  top: number;
  left: number;
}

/**
 * A window that is dragged by its header: bind `dragMouseDown` to the header's `pointerdown`, and give the window
 * `positionStyle` and `ref="window"`. After a resize or a turn it is back on the screen.
 */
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
    mounted() {
      window.addEventListener('resize', this.keepOnScreen);
    },
    beforeUnmount() {
      window.removeEventListener('resize', this.keepOnScreen);
      // The drag listens on the browser window, so without this it would outlive the component.
      this.closeDragElement();
    },
    methods: {
      keepOnScreen() {
        const box = elementRef(this, 'window')?.getBoundingClientRect();
        if (!box) return;
        this.position = {
          left: keepInside(this.position.left, box.width, window.innerWidth),
          top: keepInside(this.position.top, box.height, window.innerHeight),
        };
      },
      dragMouseDown(press: PointerEvent) {
        this.closeDragElement();
        // Where the header was gripped, so that the window does not jump to the pointer: pressed
        // at 130 with `left` at 100, the grip is 30, and a pointer at 200 puts `left` at 170.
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
        // Also fine after the pointer was lifted, since removing listeners that are already gone
        // does nothing.
        this.stopDrag?.();
        this.stopDrag = null;
      },
    },
  });
}
