/*
 * Writes a record into the labels of a row and dyes the name and the amount like one of two sample
 * nodes.
 */
#include "profile/HistoryRow.h"

#include "framework/layout/QELReader.h"
#include "ui/ShortText.h"

void fillHistoryRow(qel::QELReader* row, const std::string& time, const std::string& name, std::int64_t change,
                    const std::string& changeText) {
    row->setLabelString("time", time);
    ui::setShortText(row->find<engine::Label>("name"), name);
    ui::shrinkTo(row->setLabelString("value", changeText), row->getPropertyFloat("valueWidth"));
    // A change of 0 counts as a gain. Without the sample node the labels keep their own colours.
    const engine::Node* colour = row->find(change >= 0 ? "color1" : "color2");
    if (!colour) return;
    for (const char* label : {"name", "value"})
        if (auto* node = row->find(label)) node->setColor(colour->color());
}
