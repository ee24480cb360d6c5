#pragma once

// The switches of a control that its maker sets, as a rule before the window is shown. Changing one does nothing by
// itself: Actualise the control where it would look different. What acts at once (visible, enabled, collapsed) has
// a setter in YControl.
struct YControlFlags {
    // Input.
    bool takes_input = true;  // gets mouse messages and can have the focus
    bool tab_stop = true;     // can have the focus
    bool switched_on = true;  // off: the children are disabled
    // Part of its parent's frame, as a caption strip is: stays enabled when the parent is switched off, leaves
    // presses to the window, and the parent is never smaller than its minimal size.
    bool independent_of_switch = false;
    bool mouse_feedback = false;  // is repainted when hovered or pressed, and reports the hot state
    bool passive = false;         // is never repainted for pointer or focus, and shows its parent's cursor
    bool link_cursor = false;     // shows the link cursor, and a left press posts OnPress
    bool draws_pressed = true;    // reports the pressed state while the left button is down
    bool no_capture_on_left_press = false;
    bool accepts_dropped_files = false;
    bool has_open_menu = false;  // a menu bar with its menu down: gets the mouse although its window has no focus

    // Look.
    bool frameless = false;
    bool upper_case_text = true;
    bool text_shadow = true;
    bool inverted = false;         // written by the style: what lies on the control's face takes the inverted colours
    bool highlight = false;        // reverses `inverted`, for content on a ground that the control paints itself
    bool fixed_inversion = false;  // the style leaves `inverted` alone
    bool background_inverted = false;  // keeps `inverted` during a paint, in which rows and tabs change that

    // Sizes.
    bool auto_size = true;                 // the minimal-size pass makes the control at least that large
    bool adapt_size = true;                // takes part in the adapt pass
    bool auto_detect_minimal_size = true;  // the pass stores what it has computed
    bool keep_minimal_size = false;        // the stored minimal size stands for the computed one
    bool plastic = false;                  // width and height follow from each other: ComputePlasticSize
    bool plastic_adapt_size = false;       // the minimal size is the plastic one that is shaped most like the screen
    bool overlay = false;                  // lies over its parent's frame at its plain position, and widens nothing
    bool layout_absolute = false;          // placed by a layout, but not moved by `offset`
    bool contain_children = true;          // the minimal size covers the children that no layout places
    bool use_layouts = true;               // the minimal size covers the layouts and the client control
    bool ignore_own_minimal_width = false;
    bool exact_width = false;  // is exactly as wide as it must be
    bool exact_height = false;
    bool minimal_size_to_layout_ratio = false;  // the layout ratio is the minimal size
    bool collapsable = false;                   // has a collapse button, and its state is kept
    bool collapse_when_off = false;             // shows collapsed while it isn't switched on
    bool shrink_with_collapse = false;          // collapsing makes the window as low as it can be

    // Help and manual.
    bool use_parent_help = false;
    bool contributes_help = true;
    bool documented = false;  // has a section of its own
    bool main_documentation = false;
    bool document_children = true;
    bool documented_inline = true;

    // State files.
    bool enable_save_state = true;       // is part of its parent's state
    bool save_sub_control_state = true;  // its children and caption buttons are part of its own
    bool layout_save_ratio = false;

    // The rest is read on windows only.
    bool auto_save_state = true;  // reads its state file when first shown, and writes it when hidden
    // Off for a window that shows what belongs to a project: its state is then its place, its size, and which of its
    // panels and tabs are open. See YControl::SavesValues.
    bool save_values = true;
    bool save_window_position = true;
    bool save_window_size = true;
    bool skip_state_on_cancel = false;
    bool move_to_screen_center = true;  // once, unless the state file has a place for it
    bool movable = true;
    bool move_by_caption = true;         // else by any free spot
    bool resizable_horizontally = true;  // both follow from GetAdaptSizeFlags when the minimal size is computed
    bool resizable_vertically = true;
    bool keep_window_size = false;    // stays larger than it must be although its content has no use for the room
    bool size_only_resizing = false;  // embedded in a host's window: only its right and bottom edges move
    bool needs_adapt_pass = false;    // grows to its content's preferred size when it is next actualised
    bool takes_mouse_without_focus = false;
    bool close_on_escape = true;
    bool close_on_deactivate = false;  // a dialog is cancelled by a click elsewhere; YWindows has the default
    bool ask_before_closing = false;
    bool f1_help = true;
    bool focus_by_user_only = false;  // no control has the focus until the user clicks it or tabs to it
};
