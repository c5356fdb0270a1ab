/*
 * Links the fields from the last to the first, so that the follower of each is already known when
 * its handlers are made.
 */
#include "ui/FieldOrder.h"

#include "engine/ui/TextInput.h"
#include "framework/layout/QELReader.h"

void ui::linkFields(const qel::QELReader* form, const std::vector<std::string_view>& fields, engine::Widget* button) {
    engine::Widget* next = button;
    for (auto name = fields.rbegin(); name != fields.rend(); ++name) {
        // A missing field leaves `next` as it was: of "a", "b" and "c" without "b", "a" leads
        // straight to "c".
        auto* field = form->find<engine::TextInputWidget>(*name);
        if (!field) continue;
        field->setOnEvent([next](engine::TextInputWidget* sender, engine::TextInputWidget::Event event) {
            if (event != engine::TextInputWidget::Event::Returned) return;
            sender->endEditing();
            // The follower is either a field, which takes over the typing, or the button, which is
            // pressed. With a null button the last field just ends its editing.
            if (auto* input = engine::as<engine::TextInputWidget>(next))
                input->beginEditing();
            else if (next)
                next->click();
        });
        field->setNextFocus(
            [next](engine::FocusDirection way) { return way == engine::FocusDirection::Down ? next : nullptr; });
        next = field;
    }
}
