#include "gui/lists/GridPager.h"

void GridPager::Filled() {
    const Pages pages = Grid.Paging();
    if (Up.IsVisible() != pages.HasUp()) Up.Show(pages.HasUp());
    if (Down.IsVisible() != pages.HasDown()) Down.Show(pages.HasDown());
}

bool GridPager::On(const EventRecord& event) {
    const bool up = event.Code == EventCode::Button && event.KeyId == Up.Value;
    const bool down = event.Code == EventCode::Button && event.KeyId == Down.Value;
    if (!up && !down) return false;
    if (up) {
        Grid.PageUp();
    } else {
        Grid.PageDown();
    }
    Filled();
    return true;
}
