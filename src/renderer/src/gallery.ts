document.title = '组件一览'
