#pragma once

#include <functional>

#include "ui/gui/control/control.h"

class YButton;
class YStream;

// What trees of folders and the lists beside them have in common.

inline constexpr int32_t kYRowHeightWithIcons = 18;

// Adds a button to the owner's last layout. The Tab key passes it over, and the caller still has to give it its work.
YButton& YAddListButton(YControl& owner, const YString& id, YContent content, const YString& usage = {});

// The list must hold what lies in the stored folder before it can select from that: `load` runs without the list, then
// `fill_list`, then `load` without the tree.
void YLoadTreeThenList(YControl& tree, YControl& list, const std::function<void()>& load,
                       const std::function<void()>& fill_list);

bool YIsPlainFileName(const YString& name);  // names an entry of a folder, and nothing else

// Both ask the user and then do the work, unless the answer was no or the owner has gone meanwhile. A failure is shown in
// an error box. Afterwards any control may be gone.

// The work gets a trimmed name that differs from the former one: a plain one, or with `nested` several joined by "/".
void YAskNameAndDo(YControl& owner, const YString& prompt, const YString& former_name, bool nested,
                   const std::function<void(const YString& name)>& work);
void YConfirmAndDo(YControl& owner, const YString& question, const std::function<void()>& work);

// For their work. `change` runs on a thread of its own and owns all that it touches, since the disk may be slow, or a
// dead network mount, and the user may cancel it. It begins once the path answers, and never after a cancellation. Then,
// also after a failure, `show` runs here. Throws what `change` throws, and also when the owner has gone meanwhile.
void YChangeFiles(
    YControl& owner, const YString& path, const std::function<void()>& change,
    const std::function<void()>& show = [] {});

// The same for a document, to a path that the user chose. `write` owns all that it touches, too. A file that is there
// stays as it is after a cancellation.
void YSaveChosenFile(YControl& owner, const YString& path, const std::function<void(YStream&)>& write);
