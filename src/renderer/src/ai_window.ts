document.title = 'AI经营助手'
