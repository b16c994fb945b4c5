#include "engine/job/designer_state.h"

namespace ox {

void UndoRing::setBufferBytes(std::int32_t bytes) {
    bufferBytes = bytes;
    capacity = static_cast<std::int32_t>(static_cast<std::uint32_t>(bytes) / sizeof(UndoRecord));
}

void UndoRing::clear() {
    std::vector<UndoRecord>(1).swap(records);
    allocated = 0;
    writePosition = 0;
    redoLimit = 0;
}

void DesignerState::resetUndo() {
    selectionCount = 0;
    selectedKind = 0;
    selectedIndex = 0;
    undo.clear();
}

}  // namespace ox
